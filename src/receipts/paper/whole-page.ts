import type { ReceiptLanguage } from '../record/sale-receipt';
import { html, type Markup } from './markup';

/** Creates a complete HTML document. The styles are part of the document, because a printer can't load other files. */
export function wholePage(
  language: ReceiptLanguage,
  title: string,
  styles: readonly string[],
  body: Markup,
): string {
  const direction = language === 'en' ? 'ltr' : 'rtl';
  return `<!doctype html>
<html lang="${language}" dir="${direction}">
<head>
<meta charset="utf-8" />
${html`<title>${title}</title>`.text}
<style>
${styles.join('\n')}
</style>
</head>
${body.text}
</html>`;
}
