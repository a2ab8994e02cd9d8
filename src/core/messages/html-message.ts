/**
 * An option for Ionic's alerts, toasts and loaders: their message is shown as HTML. Ionic's global setting for this,
 * `innerHTMLTemplatesEnabled`, must stay off, because `ion-select` would then show the names of branches and print
 * templates as HTML, too. So this option sets a private field of Ionic's components.
 */
export const htmlMessage: object = { customHTMLEnabled: true };
