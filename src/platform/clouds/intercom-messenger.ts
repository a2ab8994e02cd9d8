// Load this file with `import()` instead of the package itself. The package uses an older module format, so `import()`
// wouldn't find these exports by their names.
export { Intercom, showNewMessage, shutdown } from '@intercom/messenger-js-sdk';
