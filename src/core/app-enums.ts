export const RegisterStatus = {
  OPENED: 'Opened',
  CLOSED: 'Closed',
  INACTIVE: 'Inactive',
} as const;
export type RegisterStatus = (typeof RegisterStatus)[keyof typeof RegisterStatus];

/** The layout of a register's sell page: with tiles (`CUSTOMIZED`) or with a list (`CLASSIC`). */
export const LayoutType = {
  CUSTOMIZED: 'Customized',
  CLASSIC: 'Classic',
} as const;
export type LayoutType = (typeof LayoutType)[keyof typeof LayoutType];

export const ProductType = {
  SIMPLE: 'simple',
  VARIANT: 'variable',
  COMPOSITE: 'composite',
  ECARD: 'ecard',
  EPRODUCT: 'eproduct',
} as const;
export type ProductType = (typeof ProductType)[keyof typeof ProductType];

/**
 * How far a merchant's request to use a phone as a card terminal has been processed. The back end calls this
 * `dealStage`.
 * @deprecated This app doesn't use it. Kept for other apps that share this code.
 */
export const OnboardingStatus = {
  NEED_A_BANK_ACCOUNT: 'need a bank account',
  DOCUMENT_REQUESTED: 'documents requested',
  DOCUMENT_RECEIVED: 'documents received',
  DOCUMENT_RAISED: 'documents raised',
  DOCUMENT_APPROVED: 'documents approved',
  READY_FOR_ACTIVATION: 'ready for activation',
  READY_FOR_ONBOARDING: 'ready for on-boarding',
  TERMINAL_ID_HARD_POS_DELIVERED: 'terminal id/hard pos delivered',
  CANCELED: 'canceled',
} as const;
export type OnboardingStatus = (typeof OnboardingStatus)[keyof typeof OnboardingStatus];

/**
 * A merchant can request to use a phone as a card terminal. This is the state of one step of such a request: done
 * (`SUBMITTED`), in progress (`PROCESSING`) or not started yet (`PENDING`).
 */
export const RequestStatus = {
  SUBMITTED: 'Submitted',
  PROCESSING: 'Processing',
  PENDING: 'Pending',
} as const;
export type RequestStatus = (typeof RequestStatus)[keyof typeof RequestStatus];
