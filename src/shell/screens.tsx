import { type ComponentType, createElement, memo, type ReactNode, use } from 'react';
import type { PermissionMap } from '../foundation/session/permissions';
import type { Navigate, PageKey } from './pages';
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
  preload: () => Promise<unknown>;
  draw: (inputs: PageInputs) => ReactNode;
};

/** A page whose code is fetched when it is first wanted. */
function screen<Input extends keyof PageInputs>(
  load: () => Promise<ComponentType<Pick<PageInputs, Input>>>,
  ...inputs: Input[]
): Screen {
  let Component: ComponentType<Pick<PageInputs, Input>> | null = null;
  let loading: Promise<unknown> | null = null;

  const preload = (): Promise<unknown> => {
    loading ??= load().then(
      (loaded) => {
        Component = loaded;
      },
      (error: unknown) => {
        loading = null;
        throw error;
      },
    );
    return loading;
  };

  // A page is drawn again only when one of its own inputs changes.
  const Page = memo(function Page(props: Pick<PageInputs, Input>): ReactNode {
    if (!Component) use(preload());
    return Component && createElement(Component, props);
  });

  return {
    preload,
    draw: (all) =>
      createElement(
        Page,
        Object.fromEntries(inputs.map((input) => [input, all[input]])) as Pick<PageInputs, Input>,
      ),
  };
}

/** A page whose area is still to come; its row keeps the inputs that the real screen will take. */
const coming = (..._inputs: (keyof PageInputs)[]): Screen =>
  screen(
    () => import('./ComingPage').then((file) => file.ComingPage),
    'page',
    'onNavigate',
    'onBack',
    'permissions',
    'role',
    'nav',
  );

/**
 * Every page's screen with the inputs it takes from the shell. A finished screen replaces `coming`:
 *
 *     bills: screen(() => import('../parties/BillsScreen').then((file) => file.BillsScreen), 'onNavigate'),
 */
export const SCREENS: Record<PageKey, Screen> = {
  dashboard: screen(
    () => import('./DashboardScreen').then((file) => file.DashboardScreen),
    'active',
    'onNavigate',
    'permissions',
    'role',
  ),
  pos: screen(
    () => import('../pos/POSScreen').then((file) => file.POSScreen),
    'active',
    'onNavigate',
    'pendingOrdersCount',
  ),
  orders: coming('active', 'onNavigate'),
  subscriptions: coming('active', 'onBack', 'onNavigate'),
  online_payments: coming('active', 'onBack'),
  order_alerts: coming('active', 'onBack'),
  fleet: coming('onBack'),
  bills: coming('onNavigate'),
  party: coming('onNavigate'),
  whatsapp: coming('active', 'onChatActiveChange', 'onNavigateToPos', 'onNavigate'),
  factory: coming('active', 'onNavigate'),
  purchases: coming('onBack'),
  products: coming('onBack'),
  labels: coming('onBack'),
  gifts: coming('onBack'),
  shipping: coming('onBack'),
  scan: coming('onBack'),
  godowns: coming('onBack'),
  ads: coming('onBack', 'initialTab'),
  website_ads: coming('onBack'),
  website: coming('onBack'),
  analytics: coming('onBack'),
  salary: coming('onBack'),
  payment_qr: coming('onBack'),
  media: coming('onBack'),
  instagram: coming('onBack'),
  google_posts: coming('onBack'),
  ai_security: coming('onBack'),
  expenses: coming('onBack'),
  payment_in: coming('onBack'),
  payment_out: coming('onBack'),
  cash_bank: coming('onBack'),
  reviews: coming('onBack'),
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
