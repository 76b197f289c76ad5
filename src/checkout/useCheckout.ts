import { type Dispatch, useEffect, useReducer, useRef } from 'react';
import { offlineBillingStorage } from '../foundation/offline/billingStorage';
import { useReloadGuard } from '../foundation/reloadGuard';
import { messageOf } from '../foundation/requests/failures';
import type { CatalogBank, PosBill, SaleResult } from '../foundation/saleRecords';
import { haptics } from '../platform/haptics';
import { saveBill, STALE_RATES_RE } from '../pos/billing';
import { fetchPosCatalog, refreshCatalogIfStale } from '../pos/catalogue';
import { getCustomerDues } from '../pos/customers';
import { saveOrder } from '../pos/saveOrder';
import { checkoutMoney, type CheckoutMoney } from './checkoutMoney';
import {
  billKeyOf,
  type CheckoutAction,
  checkoutReducer,
  type CheckoutState,
  customerKeyOf,
  isChosen,
  START,
} from './checkoutState';
import { isOrderType } from './documentTypes';
import { printSale } from './salePrint';
import {
  billInput,
  billResult,
  creditFault,
  orderFault,
  orderInput,
  orderResult,
  type Sale,
  saleOf,
} from './saleSave';
import { ymdLocal } from './schedule';

type Inputs = {
  visible: boolean;
  activeBill: PosBill;
  subtotal: number;
  banks: CatalogBank[];
  /** A sale is saved; the bill is the one that was on screen when Save was pressed. */
  onCompleteBill: (result: SaleResult, billId: string) => void;
};

export type Checkout = {
  state: CheckoutState;
  dispatch: Dispatch<CheckoutAction>;
  money: CheckoutMoney;
  save: (print: boolean) => Promise<void>;
};

async function send(sale: Sale, banks: CatalogBank[], print: boolean): Promise<SaleResult> {
  if (!isOrderType(sale.state.documentType)) {
    return billResult(sale, await saveBill(billInput(sale)), print);
  }
  const order = orderInput(sale, banks[0]?.id);
  const result = orderResult(sale, await saveOrder(order), print);
  if (!isChosen(sale.bill.customer) && sale.mobile.length >= 10) {
    void offlineBillingStorage.saveCustomersCache({
      id: -Date.now(),
      name: sale.name,
      mobile: sale.mobile,
      credit_balance: 0,
      address: order.deliveryAddress,
    });
  }
  return result;
}

/** The entries, amounts and save of the checkout for whichever bill is active. */
export function useCheckout({ visible, activeBill, subtotal, banks, onCompleteBill }: Inputs): Checkout {
  const [state, dispatch] = useReducer(checkoutReducer, START);
  const isSaving = useRef(false);
  const { seen } = state;
  const { customer } = activeBill;
  const customerKey = customerKeyOf(customer);
  if (
    visible !== seen.visible ||
    billKeyOf(activeBill) !== seen.billKey ||
    customerKey !== seen.customerKey
  ) {
    dispatch({ type: 'shown', visible, bill: activeBill, today: ymdLocal(0) });
  }
  const money = checkoutMoney(state, activeBill, subtotal);
  useReloadGuard(state.saving);

  useEffect(() => {
    if (visible) refreshCatalogIfStale()?.catch(() => {});
  }, [visible]);

  const duesOf = visible && isChosen(customer) ? customer.id : 0;
  const { mobile } = customer;
  useEffect(() => {
    if (!duesOf) return;
    let wanted = true;
    void getCustomerDues(duesOf, mobile).then((dues) => {
      if (wanted) dispatch({ type: 'duesLoaded', dues });
    });
    return () => {
      wanted = false;
    };
  }, [duesOf, mobile]);

  async function save(print: boolean): Promise<void> {
    if (isSaving.current) return;
    const sale = saleOf(state, activeBill, money, banks[0]?.id);
    const credit = creditFault(sale);
    if (credit) haptics.warning();
    const fault = credit || orderFault(sale);
    if (fault) {
      dispatch({ type: 'saveRefused', error: fault });
      return;
    }
    isSaving.current = true;
    dispatch({ type: 'saveStarted' });
    try {
      const result = await send(sale, banks, print);
      haptics.success();
      dispatch({ type: 'saved' });
      if (result.printed) void printSale(result);
      onCompleteBill(result, sale.bill.id);
    } catch (error) {
      haptics.error();
      const message = messageOf(error);
      if (STALE_RATES_RE.test(message)) {
        await fetchPosCatalog(true).catch(() => {});
        dispatch({ type: 'ratesChanged' });
      } else dispatch({ type: 'saveRefused', error: message });
    } finally {
      isSaving.current = false;
    }
  }

  return { state, dispatch, money, save };
}
