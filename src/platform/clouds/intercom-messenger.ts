// Load this file with `import()`, and not the package itself. The package uses an older module format. With that
// format, `import()` wouldn't find these exports by their names.
export { Intercom, showNewMessage, shutdown } from '@intercom/messenger-js-sdk';
