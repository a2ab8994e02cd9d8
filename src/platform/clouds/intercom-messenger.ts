// To load the support chat, call `import()` with this file, and not with the package itself. The package uses an older
// module format, in which `import()` wouldn't find these exports by their names.
export { Intercom, showNewMessage, shutdown } from '@intercom/messenger-js-sdk';
