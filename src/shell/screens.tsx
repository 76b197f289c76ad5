import { type ComponentType, memo, type ReactElement, useDeferredValue, useEffect, useState } from 'react';
import { FailedState, LoadingState } from '../foundation/kit/LoadState';
import type { PermissionMap } from '../foundation/session/permissions';
import { singleFlight } from '../foundation/turns/singleFlight';
import type { Navigate, PageKey } from '../pages/pages';
import type { Nav } from './tabs';

/**
 * What the shell can hand to a page; each row below names what its page takes. A page fills the space
 * it is given and keeps clear of the phone's status bar by itself; below it the shell does.
 */
export type PageInputs = {
  page: PageKey;
  /** True exactly while this is the current page. A mounted tab that is not shown has false. */
  active: boolean;
  onNavigate: Navigate;
  /** The page's own back control. */
  onBack: () => void;
  onLogoutSuccess: () => void;
  permissions: PermissionMap;
  role: string | undefined;
  nav: Nav;
  pendingOrdersCount: number;
  onChatActiveChange: (open: boolean) => void;
  onNavigateToPos: () => void;
  initialTab: string;
};

export type Screen = {
  /** Fetches the page's code ahead of its first opening, so that it opens without a gap. */
  preload: () => Promise<void>;
  draw: (inputs: PageInputs) => ReactElement;
};

type Code = { Component: ComponentType<object> | null; fetch: () => Promise<void> };

/** Is drawn again only when one of the page's own inputs changes. */
const Page = memo(function Page({ code, ...inputs }: { code: Code }) {
  const [Component, setComponent] = useState(() => code.Component);
  const [failed, setFailed] = useState(false);
  // A tap is answered before the page is built, which takes a slow phone several frames.
  const isDue = useDeferredValue(true, false);

  useEffect(() => {
    if (Component || failed) return;
    code.fetch().then(
      () => setComponent(() => code.Component),
      () => setFailed(true),
    );
  }, [code, Component, failed]);

  if (failed)
    return <FailedState message="This page could not be fetched." onRetry={() => setFailed(false)} />;
  if (!Component) return <LoadingState />;
  return isDue && <Component {...inputs} />;
});

/** A page whose code is fetched when it is first wanted. */
export function screen<Input extends keyof PageInputs>(
  load: () => Promise<ComponentType<Pick<PageInputs, Input>>>,
  ...inputs: Input[]
): Screen {
  const code: Code = {
    Component: null,
    fetch: singleFlight(async () => {
      code.Component ??= (await load()) as ComponentType<object>;
    }),
  };
  return {
    preload: code.fetch,
    draw: (all) => {
      const own = Object.fromEntries(inputs.map((input) => [input, all[input]]));
      return <Page code={code} {...own} />;
    },
  };
}

/** Every page's screen with the inputs it takes from the shell. */
export const SCREENS: Record<PageKey, Screen> = {
  dashboard: screen(
    () => import('./DashboardScreen').then((file) => file.DashboardScreen),
    'active',
    'onNavigate',
    'permissions',
    'role',
  ),
  pos: screen(
    () => import('../counter/POSScreen').then((file) => file.POSScreen),
    'active',
    'onNavigate',
    'pendingOrdersCount',
  ),
  orders: screen(() => import('./OrdersPage').then((file) => file.OrdersPage), 'active', 'onNavigate'),
  subscriptions: screen(
    () => import('../orders/subscriptions/SubscriptionsScreen').then((file) => file.SubscriptionsScreen),
    'active',
    'onBack',
    'onNavigate',
  ),
  online_payments: screen(
    () => import('../orders/onlinePayments/OnlinePaymentsScreen').then((file) => file.OnlinePaymentsScreen),
    'active',
    'onBack',
  ),
  order_alerts: screen(
    () => import('../orders/orderAlerts/OrderAlertsScreen').then((file) => file.OrderAlertsScreen),
    'active',
    'onBack',
  ),
  fleet: screen(
    () => import('../delivery/fleet/FleetMapScreen').then((file) => file.FleetMapScreen),
    'active',
    'onBack',
  ),
  bills: screen(
    () => import('../bills/BillsScreen').then((file) => file.BillsScreen),
    'active',
    'onNavigate',
  ),
  party: screen(
    () => import('../parties/PartyScreen').then((file) => file.PartyScreen),
    'active',
    'onNavigate',
  ),
  whatsapp: screen(
    () => import('../inbox/WhatsAppScreen').then((file) => file.WhatsAppScreen),
    'active',
    'onChatActiveChange',
    'onNavigateToPos',
    'onNavigate',
  ),
  factory: screen(
    () => import('../factory/ManufacturingScreen').then((file) => file.ManufacturingScreen),
    'active',
    'onNavigate',
  ),
  purchases: screen(
    () => import('../purchases/PurchasesScreen').then((file) => file.PurchasesScreen),
    'active',
    'onBack',
  ),
  products: screen(
    () => import('../products/ProductsScreen').then((file) => file.ProductsScreen),
    'active',
    'onBack',
  ),
  labels: screen(
    () => import('../printing/labels/LabelsScreen').then((file) => file.LabelsScreen),
    'active',
    'onBack',
  ),
  gifts: screen(() => import('../gifts/GiftsScreen').then((file) => file.GiftsScreen), 'active', 'onBack'),
  shipping: screen(
    () => import('../delivery/shipping/ShippingLabelScreen').then((file) => file.ShippingLabelScreen),
    'active',
    'onBack',
  ),
  scan: screen(
    () => import('../stock/finder/ScanFindScreen').then((file) => file.ScanFindScreen),
    'active',
    'onBack',
  ),
  godowns: screen(
    () => import('../stock/GodownsScreen').then((file) => file.GodownsScreen),
    'active',
    'onBack',
  ),
  ads: screen(() => import('../ads/AdsHome').then((file) => file.AdsHome), 'active', 'onBack', 'initialTab'),
  website_ads: screen(
    () => import('../storefront/boosts/WebsiteAdsScreen').then((file) => file.WebsiteAdsScreen),
    'active',
    'onBack',
  ),
  website: screen(
    () => import('../storefront/WebsiteScreen').then((file) => file.WebsiteScreen),
    'active',
    'onBack',
  ),
  analytics: screen(
    () => import('../storefront/analytics/AnalyticsScreen').then((file) => file.AnalyticsScreen),
    'active',
    'onBack',
  ),
  salary: screen(
    () => import('../accounting/salary/SalaryScreen').then((file) => file.SalaryScreen),
    'active',
    'onBack',
  ),
  payment_qr: screen(
    () => import('../accounting/PaymentQrScreen').then((file) => file.PaymentQrScreen),
    'active',
    'onBack',
  ),
  media: screen(
    () => import('../products/media/MediaScreen').then((file) => file.MediaScreen),
    'active',
    'onBack',
  ),
  instagram: screen(
    () => import('../posts/instagram/InstagramScreen').then((file) => file.InstagramScreen),
    'active',
    'onBack',
  ),
  google_posts: screen(
    () => import('../posts/google/GooglePostsScreen').then((file) => file.GooglePostsScreen),
    'active',
    'onBack',
  ),
  ai_security: screen(
    () => import('../inbox/aiSecurity/AiSecurityScreen').then((file) => file.AiSecurityScreen),
    'active',
    'onBack',
  ),
  expenses: screen(
    () => import('../accounting/ExpensesScreen').then((file) => file.ExpensesScreen),
    'active',
    'onBack',
  ),
  payment_in: screen(
    () => import('../accounting/PaymentInScreen').then((file) => file.PaymentInScreen),
    'active',
    'onBack',
  ),
  payment_out: screen(
    () => import('../accounting/PaymentOutScreen').then((file) => file.PaymentOutScreen),
    'active',
    'onBack',
  ),
  cash_bank: screen(
    () => import('../accounting/CashBankScreen').then((file) => file.CashBankScreen),
    'active',
    'onBack',
  ),
  reviews: screen(
    () => import('../storefront/reviews/ReviewsScreen').then((file) => file.ReviewsScreen),
    'active',
    'onBack',
  ),
  account: screen(
    () => import('./AccountScreen').then((file) => file.AccountScreen),
    'onNavigate',
    'onBack',
    'onLogoutSuccess',
    'permissions',
    'role',
    'nav',
  ),
};

/**
 * Fetches the code of these pages one after another, leaving room for taps in between, so that each
 * opens without a gap. Answers its end.
 */
export function preloadScreens(pages: readonly PageKey[]): () => void {
  const waiting = new Set(pages).values();
  const timer = setInterval(() => {
    const { value, done } = waiting.next();
    if (done) clearInterval(timer);
    else SCREENS[value].preload().catch(() => {});
  }, 50);
  return () => clearInterval(timer);
}
