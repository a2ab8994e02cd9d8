/** `status` of a register. */
export const RegisterStatus = {
  OPENED: 'Opened',
  CLOSED: 'Closed',
  INACTIVE: 'Inactive',
} as const;
export type RegisterStatus = (typeof RegisterStatus)[keyof typeof RegisterStatus];

/** Which sell screen a register uses: the category grid or the list. */
export const LayoutType = {
  CUSTOMIZED: 'Customized',
  CLASSIC: 'Classic',
} as const;
export type LayoutType = (typeof LayoutType)[keyof typeof LayoutType];

/** `type` of a product. */
export const ProductType = {
  SIMPLE: 'simple',
  VARIANT: 'variable',
  COMPOSITE: 'composite',
  ECARD: 'ecard',
  EPRODUCT: 'eproduct',
} as const;
export type ProductType = (typeof ProductType)[keyof typeof ProductType];

/** Stages of the SoftPOS onboarding deal (`dealStage`). */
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

/** State of a SoftPOS subscription request step. */
export const RequestStatus = {
  SUBMITTED: 'Submitted',
  PROCESSING: 'Processing',
  PENDING: 'Pending',
} as const;
export type RequestStatus = (typeof RequestStatus)[keyof typeof RequestStatus];
