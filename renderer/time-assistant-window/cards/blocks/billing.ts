type BillingState = 'invoiced' | 'billable' | 'nonBillable';

interface BillingLook {
  label: string;
  /** On a card without room for the label. */
  sign: string;
  accent: string;
  /** The accent for words. */
  text: string;
}

const BILLING_ACCENTS: Readonly<Record<BillingState, BillingLook>> = {
  invoiced: {
    label: 'Invoiced',
    sign: '$$',
    accent: 'var(--invoiced)',
    text: 'var(--invoiced-text)',
  },
  billable: {
    label: 'Billable',
    sign: '$',
    accent: 'var(--billable)',
    text: 'var(--billable-text)',
  },
  nonBillable: {
    label: 'Non-billable',
    sign: '',
    accent: 'var(--non-billable)',
    text: 'var(--non-billable-text)',
  },
};

/** What becomes of logged time, and how that looks. */
export function billingLook(entry: { isInvoiced: boolean; isBillable: boolean }): BillingLook {
  if (entry.isInvoiced) return BILLING_ACCENTS.invoiced;
  return entry.isBillable ? BILLING_ACCENTS.billable : BILLING_ACCENTS.nonBillable;
}
