/*
 * Checks how a cashier's entries become payments, change and a missing amount, which methods a
 * register offers, and what a card terminal charges. The tests build a tender from `newTender` or
 * the `split` helper, alter it with the functions that return a new tender, and pass it to
 * `settleTender` with the offered methods and a total. Nothing is mocked, and the shared method
 * constants are never modified, so the tests don't depend on their order.
 */
import { describe, expect, it } from 'vitest';
import { PaymentMethodType } from '../../core/app-constants';
import { isOffered, methodsOf, type PaymentMethod } from './offered-methods';
import { addCash, chooseMethod, enterAmount, newTender, settleTender, terminalShare } from './tender';

const cash: PaymentMethod = { id: 1, name: 'Cash', type: PaymentMethodType.CASH };
const mada: PaymentMethod = { id: 2, name: 'Mada', type: PaymentMethodType.CARD };
const transfer: PaymentMethod = { id: 3, name: 'Transfer', type: PaymentMethodType.OTHER };
const credit: PaymentMethod = { id: 4, name: 'Store credit', type: PaymentMethodType.CREDIT };
const phone: PaymentMethod = { id: 5, name: 'Velmo Pay', type: PaymentMethodType.SOFTPOS };
/**
 * Settled payments come out in the order of this list, not in the order in which amounts were
 * entered, so the expected arrays below follow it.
 */
const methods = [cash, mada, transfer, credit, phone];

const paid = (payments: ReturnType<typeof settleTender>['payments']) =>
  payments.map(({ PaymentMethod: method, amount }) => `${method.name} ${amount}`);

describe('a sale that is paid with one method', () => {
  const inCash = chooseMethod(newTender, cash);

  it('gives change for cash, but not for other payment methods', () => {
    // Without an argument, this settles untouched cash, where `cash` is `undefined` and counts as
    // the exact total of 37.5.
    const pay = (tender = inCash) => settleTender(tender, methods, 37.5);
    expect(pay()).toMatchObject({ method: cash, handedOver: 37.5, change: 0, missing: 0 });

    const notes = addCash(addCash(inCash, 50), 10);
    expect(pay(notes)).toMatchObject({ handedOver: 60, change: 22.5 });
    expect(paid(pay(notes).payments)).toEqual(['Cash 37.5']);
    // `null` is an emptied field and counts as 0, unlike `undefined`, so the whole 37.5 is
    // missing.
    expect(pay({ ...inCash, cash: null })).toMatchObject({ handedOver: 0, missing: 37.5 });

    // `toBe` compares identity: choosing the selected method again returns the same tender, so the
    // 60 already entered is kept. Switching to Mada and back drops it.
    expect(chooseMethod(notes, cash)).toBe(notes);
    const byCard = chooseMethod(notes, mada);
    expect(pay(byCard)).toMatchObject({ handedOver: 37.5, change: 0 });
    expect(pay(chooseMethod(byCard, cash))).toMatchObject({ handedOver: 37.5 });
  });

  it('nothing counts as paid if the customer chooses to pay later or the chosen payment method isn’t available', () => {
    // An empty register has no methods of its own, so the first entry is the one for paying later.
    const post = methodsOf({}, true)[0];
    expect(settleTender({ ...newTender, method: post }, [cash, ...(post ? [post] : [])], 10)).toMatchObject({
      payments: [],
      missing: 10,
    });
    expect(settleTender({ ...newTender, method: phone }, [mada, cash], 10)).toMatchObject({
      payments: [],
      missing: 10,
    });
  });
});

describe('a sale that is paid with several methods', () => {
  const split = (amounts: Record<string, number | null>) => ({ isSplit: true, amounts });

  // In the first row, 100 + 75 is 60 over 115, so 60 of the cash goes back and 40 is kept. With 20
  // in cash and 115 by card, all the cash goes back and its payment disappears. With 120 by card,
  // the excess is 25 but only 20 can be returned, so the sale is overpaid. Negative and empty
  // amounts count as 0.
  it.each([
    [{ Cash: 100, Mada: 75 }, ['Cash 40', 'Mada 75'], { change: 60, missing: 0, isOverpaid: false }],
    [{ Cash: 0.1, Mada: 0.2 }, ['Cash 0.1', 'Mada 0.2'], { handedOver: 0.3, missing: 114.7 }],
    [{ Cash: 20, Mada: 115 }, ['Mada 115'], { change: 20, isOverpaid: false }],
    [{ Cash: 20, Mada: 120 }, ['Mada 120'], { change: 20, isOverpaid: true }],
    [{ Cash: -5, Mada: null }, [], { handedOver: 0, missing: 115 }],
  ])(
    'calculates payments and change for a total of 115 if the customer hands over %j',
    (amounts, payments, result) => {
      const settled = settleTender(split(amounts), methods, 115);
      expect(settled).toMatchObject(result);
      expect(paid(settled.payments)).toEqual(payments);
    },
  );

  it('a split payment ignores amounts for payment methods that aren’t available for this sale', () => {
    // The 50 stays in the tender, but settling looks up amounts only for the offered methods.
    const tender = enterAmount(split({ 'Store credit': 50 }), mada, 40);
    expect(paid(settleTender(tender, [cash, mada], 115).payments)).toEqual(['Mada 40']);
  });
});

it('in a split payment, the card terminal charges only the part that the customer pays by card', () => {
  // Of these four, only Mada has the card type, so the share is 7.35 × 100 = 735 halalas, and 0
  // without a built-in terminal.
  const payments = [cash, mada, transfer, credit].map((method) => ({ PaymentMethod: method, amount: 7.35 }));
  expect(terminalShare(payments, false)).toEqual({ share: 0 });
  expect(terminalShare(payments, true)).toEqual({ terminal: 'surepay', share: 735 });
  const onPhone = [{ PaymentMethod: phone, amount: 1.1 }];
  expect(terminalShare(onPhone, false)).toEqual({ terminal: 'softpos', share: 110 });
});

// Store credit needs both a split payment and a customer. Paying later needs a customer only if
// the payment is split.
it.each([
  [false, false, true, ['Cash', 'Mada', 'Transfer', 'Velmo Pay', 'Post']],
  [false, true, false, ['Cash', 'Mada', 'Transfer', 'Post']],
  [true, false, true, ['Cash', 'Mada', 'Transfer', 'Velmo Pay']],
  [true, true, true, ['Cash', 'Mada', 'Transfer', 'Store credit', 'Velmo Pay', 'Post']],
])(
  'offers the usable payment methods (split payment: %s, customer selected: %s, phone has terminal: %s): %j',
  (isSplit, hasCustomer, hasPhoneTerminal, names) => {
    const register = {
      PaymentMethodToRegisters: [cash, mada, transfer, credit, phone].map((method) => ({
        PaymentMethod: { id: 0, ...method },
      })),
    };
    const offered = methodsOf(register, true).filter((method) =>
      isOffered(method, { isSplit, hasCustomer, hasPhoneTerminal }),
    );
    expect(offered.map(({ name }) => name)).toEqual(names);
  },
);
