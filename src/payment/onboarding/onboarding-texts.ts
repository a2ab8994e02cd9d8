import { documentTextOutline, hourglassOutline, receiptOutline, walletOutline } from 'ionicons/icons';

/**
 * A message about the status of the merchant's application for "Velmo Pay", the service for taking card payments on the
 * phone. `statusName` and `statusDesc` are translation keys. The banner on the sell pages shows only these two texts.
 * The page that shows the status of the application also shows the `icon`.
 */
export interface VelmoPayBannerStatus {
  readonly statusName: string;
  readonly statusDesc: string;
  readonly icon: string;
}

export const bannerTexts = {
  activating: {
    statusName: 'Your Request is being activated',
    statusDesc: 'Typically one of our agents will contact you in 24 hours',
    icon: hourglassOutline,
  },
  received: {
    statusName: 'Payments received successfully',
    statusDesc: 'Velmo is processing your documents now. This step will be done within 24 hr.',
    icon: receiptOutline,
  },
  atBank: {
    statusName: 'SNB Bank is reviewing your docs.',
    statusDesc: 'Congrats, you made it to the final step. It usually takes 2-3 business days.',
    icon: documentTextOutline,
  },
  incomplete: {
    statusName: 'Complete Velmo Pay subscription',
    statusDesc: 'Receiving money never been easier, start using Velmo Pay now',
    icon: documentTextOutline,
  },
  accountMissing: {
    statusName: 'Create SNB account',
    statusDesc: 'You’re only one step away! Create SNB account to start activating Velmo Pay',
    icon: walletOutline,
  },
} as const satisfies Readonly<Record<string, VelmoPayBannerStatus>>;
