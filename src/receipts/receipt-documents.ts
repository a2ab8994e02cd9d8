import { inject, Service } from '@angular/core';
import { Store } from '@ngxs/store';
import { takeUntil } from 'rxjs';
import thankYou from '../assets/images/thank-you.svg' with { loader: 'dataurl' };
import type { InvoiceSnapshot } from '../calc/pos-core/snapshot/invoice-snapshot-types';
import { PrintLayoutType } from '../core/app-constants';
import { answerOf } from '../core/http/answer-of';
import type { MerchantRecord } from '../core/session/merchant-record';
import { SessionEvents } from '../core/session/session-events';
import { SignedInUser } from '../core/session/signed-in-user';
import type { PrintTemplate } from '../core/settings/print-template';
import { LocalKey } from '../core/storage/storage-keys';
import { StorageService } from '../core/storage/storage-service';
import { CardTerminalService } from '../core/terminal/card-terminal-service';
import { CustomTranslateService } from '../core/text/custom-translate-service';
import { MerchantService } from '../sign-in/merchant-service';
import { SharedState } from '../state/shared-state';
import { fitToPaper } from './paper/fit-to-paper';
import { type Format, formats, kitchenTicket } from './paper/formats';
import type { ReceiptPictures } from './paper/receipt-context';
import { kitchenTicketDocument, saleReceiptDocument, type ReceiptResources } from './paper/receipt-document';
import type { ReceiptLabels } from './paper/receipt-labels';
import { buildEInvoiceQrImage } from './pictures/e-invoice-qr';
import { buildInvoiceBarcodeImage, buildSmallBarcodeImage } from './pictures/invoice-barcode';
import { StoredPictures } from './pictures/stored-pictures';
import { receiptOfInvoice } from './record/from-older-invoice';
import { receiptOfSnapshot } from './record/from-snapshot';
import type { LegacyPosInvoice } from './record/legacy-pos-invoice';
import { receiptLanguage, type ReceiptLanguage, type SaleReceipt } from './record/sale-receipt';

/**
 * How long the app waits for the back end to send the URL of the merchant's logo. After this time, the receipt is
 * printed without the logo, because the customer is waiting.
 */
const LOGO_LIMIT_MS = 3_000;

/** A sale or return, as `LegacyPosInvoice` from the older API or as `InvoiceSnapshot` from the newer API. */
export type StoredInvoice = LegacyPosInvoice | InvoiceSnapshot;

/**
 * Creates receipts and kitchen tickets as HTML documents. Each document includes its styles, fonts and pictures, so
 * that it can be printed without loading anything.
 */
@Service()
export class ReceiptDocuments {
  private readonly translator = inject(CustomTranslateService);
  private readonly user = inject(SignedInUser);
  private readonly session = inject(SessionEvents);
  private readonly storage = inject(StorageService);
  private readonly merchants = inject(MerchantService);
  private readonly terminals = inject(CardTerminalService);
  private readonly pictures = inject(StoredPictures);
  private readonly store = inject(Store);

  /** Loads the texts and pictures of receipts in advance, so that the app can print receipts without a network. */
  async prepare(): Promise<void> {
    const { logoUrl } = await this.merchant();
    const templates = this.store.selectSnapshot(SharedState.getTemplateSettings);
    const comments = templates.map(({ settings }) =>
      settings.showCommentImage ? settings.commentImage : undefined,
    );
    const pictures = [logoUrl, ...comments].map((address) => this.pictures.urlOf(address));
    await Promise.all([this.labelsIn('ar'), this.labelsIn('en'), ...pictures]);
  }

  async saleReceipt(invoice: StoredInvoice): Promise<string> {
    const receipt = await this.receiptOf(invoice);
    const layout = layoutOf(receipt);
    const isOnOwnPaper = layout === PrintLayoutType.THERMAL && this.terminals.isPaymentDevice;
    const format = formats[isSnapshot(invoice) ? 'newer' : 'older'][isOnOwnPaper ? 'PaymentDevice' : layout];
    const writing = await this.writingIn(receipt.language, await this.picturesOf(receipt, format));
    const page = saleReceiptDocument(receipt, format, writing);
    return format.isWide ? page : fitToPaper(page);
  }

  async layoutOf(invoice: StoredInvoice): Promise<PrintLayoutType> {
    return layoutOf(await this.receiptOf(invoice));
  }

  /**
   * Creates a kitchen ticket for the products in `variantIds`, or for all products if `variantIds` is empty. The second
   * parameter contains the settings of the ticket, which can differ from the settings of the receipt.
   */
  async kitchenTicket(
    invoice: StoredInvoice,
    { settings }: Pick<PrintTemplate, 'settings'>,
    variantIds: readonly number[] = [],
  ): Promise<string> {
    const receipt = await this.receiptOf(invoice);
    const isMadeHere = ({ id }: { readonly id: number }) =>
      variantIds.length === 0 || variantIds.includes(id);
    const language = receiptLanguage(settings);
    return kitchenTicketDocument(
      { ...receipt, language, templateSetting: settings, lineItems: receipt.lineItems.filter(isMadeHere) },
      kitchenTicket,
      await this.writingIn(language, {}),
    );
  }

  private async receiptOf(invoice: StoredInvoice): Promise<SaleReceipt> {
    return isSnapshot(invoice)
      ? receiptOfSnapshot(invoice, this.store.selectSnapshot(SharedState.getUserPriceConfig).sellTaxStatus)
      : receiptOfInvoice(invoice, await this.merchant());
  }

  private async merchant(): Promise<MerchantRecord> {
    const merchant = await this.user.get();
    return { ...merchant, logoUrl: merchant.logoUrl ?? (await this.logoUrl()) };
  }

  /**
   * Returns the URL of the merchant's logo. The app asks the back end for this URL only once, and then stores it on the
   * device.
   */
  private async logoUrl(): Promise<string | undefined> {
    const known = this.storage.getItem(LocalKey.logoUrl);
    if (known !== null) return known;
    try {
      const overview = this.merchants.getSettingOverview().pipe(takeUntil(this.session.signedOut));
      const { logoUrl = '' } = await answerOf(overview, LOGO_LIMIT_MS);
      this.storage.setItem(LocalKey.logoUrl, logoUrl);
      return logoUrl;
    } catch (error) {
      console.warn('The logo could not be loaded. The receipt is printed without it.', error);
      return undefined;
    }
  }

  private async picturesOf(receipt: SaleReceipt, { hasSmallBarcode }: Format): Promise<ReceiptPictures> {
    const settings = receipt.templateSetting;
    const [logo, comment, qrCode] = await Promise.all([
      settings.companyLogo ? this.pictures.urlOf(receipt.merchant.logoUrl) : undefined,
      settings.showCommentImage ? this.pictures.urlOf(settings.commentImage) : undefined,
      settings.qrCode ? buildEInvoiceQrImage(receipt) : undefined,
    ]);
    const drawBarcode = hasSmallBarcode ? buildSmallBarcodeImage : buildInvoiceBarcodeImage;
    const barcode = settings.invoiceBarcode ? drawBarcode(receipt.invoiceNumber) : undefined;
    return { logo, comment, qrCode, barcode, thankYou: settings.thanksYouImg ? thankYou : undefined };
  }

  private async writingIn(language: ReceiptLanguage, pictures: ReceiptPictures): Promise<ReceiptResources> {
    const labels = await this.labelsIn(language);
    const translate = (text: string) =>
      text && (this.translator.instant(text, undefined, language) as string);
    return { labels, translate, pictures };
  }

  /**
   * Returns the labels for receipts in this language. The translator's current language stays unchanged, because a
   * receipt in another language may be created at the same time.
   */
  private async labelsIn(language: ReceiptLanguage): Promise<ReceiptLabels> {
    // For a language that isn't loaded, `getTranslations` returns `undefined`, although its declared return type
    // doesn't say so.
    const loaded = this.translator.getTranslations(language) as object | undefined;
    if (!loaded) await answerOf(this.translator.reloadLang(language));
    return this.translator.instant('receiptTemplate', undefined, language) as ReceiptLabels;
  }
}

function layoutOf({ templateSetting: { printLayout } }: SaleReceipt): PrintLayoutType {
  return Object.values(PrintLayoutType).find((known) => known === printLayout) ?? PrintLayoutType.THERMAL;
}

function isSnapshot(invoice: StoredInvoice): invoice is InvoiceSnapshot {
  return 'lineItems' in invoice;
}
