// Call `import()` with this file, and not with the package itself. The package's old module format hides these names
// from `import()`.
export { Intercom, showNewMessage, shutdown } from '@intercom/messenger-js-sdk';
