import type { PermissionMap } from '../foundation/session/permissions';
import { canAccess } from '../pages/access';
import type { Page, PageKey } from '../pages/pages';
import { getLandingPage, getVisibleTabs, type TabPreferences } from './tabs';
import { lookupTable } from '../foundation/texts/lookupTable';

const LONGEST_HISTORY = 30;

/** What a person may do according to the back office, with the tabs and the start page that it has chosen for them. */
export type StaffRights = { permissions: PermissionMap; role?: string; nav?: TabPreferences };

/** Where the person is in the app, how they got there, and what they may open. */
export type Navigation = {
  current: PageKey;
  /** The pages visited before this one, the oldest first. */
  history: readonly PageKey[];
  /** Whether the person has chosen a page. Until then the app chooses one for them. */
  navigated: boolean;
  /** Every page that has been open since the app was started. The tabs among them stay mounted. */
  visited: readonly PageKey[];
  /** Null until the staff record is known. */
  rights: StaffRights | null;
  tabs: readonly Page[];
  /**
   * The tab with which the ads page opens. `asked` counts the requests for a tab, because the page is mounted again
   * for each.
   */
  ads: { tab: string; asked: number };
};

export type NavigationEvent =
  | { type: 'navigate'; to: PageKey }
  /** A notification or a link asks for a page. */
  | { type: 'asked for'; page: PageKey; tab?: string }
  /** The person has swiped to another tab. */
  | { type: 'swipe'; to: PageKey }
  | { type: 'back' }
  /**
   * `isAtWork`: the person has already begun something, because the rights can come late on a slow connection. They
   * then stay on the current page if it is one of their tabs.
   */
  | { type: 'rights changed'; rights: StaffRights; isAtWork?: boolean }
  | { type: 'signed out' };

export const isTab = ({ tabs }: Pick<Navigation, 'tabs'>, page: PageKey): boolean =>
  tabs.some(({ key }) => key === page);

const tabsOf = (rights: StaffRights | null): readonly Page[] =>
  getVisibleTabs(rights?.permissions, rights?.role, rights?.nav);

export const INITIAL_NAVIGATION: Navigation = {
  current: 'pos',
  history: [],
  navigated: false,
  visited: ['pos'],
  rights: null,
  tabs: tabsOf(null),
  ads: { tab: 'studio', asked: 0 },
};

const show = (state: Navigation, page: PageKey): Navigation => ({
  ...state,
  current: page,
  visited: state.visited.includes(page) ? state.visited : [...state.visited, page],
});

/** Until the staff record is known, every page may be opened. */
const mayOpen = ({ rights }: Navigation, page: PageKey): boolean => !rights || canAccess(page, rights);

const firstTab = ({ tabs, current }: Navigation): PageKey => tabs[0]?.key ?? current;

function navigate(state: Navigation, page: PageKey): Navigation {
  if (page === state.current) return state.navigated ? state : { ...state, navigated: true };
  const history =
    state.history.at(-1) === state.current
      ? state.history
      : [...state.history, state.current].slice(-LONGEST_HISTORY);
  return show({ ...state, navigated: true, history }, page);
}

/** Notifications and links count these among the tabs of the ads page. In this app they are pages of their own. */
const NOT_AMONG_ADS: Record<string, PageKey | undefined> = lookupTable({
  google_posts: 'google_posts',
  instagram: 'instagram',
  subscriptions: 'subscriptions',
  online_payments: 'online_payments',
  order_support: 'orders',
  orders: 'orders',
});

function askFor(state: Navigation, page: PageKey, tab?: string): Navigation {
  if (page !== 'ads' || !tab) return navigate(state, page);
  const elsewhere = NOT_AMONG_ADS[tab];
  if (elsewhere) return navigate(state, elsewhere);
  return navigate({ ...state, ads: { tab, asked: state.ads.asked + 1 } }, 'ads');
}

/** Goes back to the latest page before this one that the person may still open, or else to the first tab. */
function back(state: Navigation): Navigation {
  const at = state.history.findLastIndex((page) => page !== state.current && mayOpen(state, page));
  const page = state.history[at] ?? firstTab(state);
  const ads = state.current === 'ads' ? { ...state.ads, tab: INITIAL_NAVIGATION.ads.tab } : state.ads;
  return show({ ...state, ads, history: state.history.slice(0, Math.max(at, 0)) }, page);
}

function changeRights(state: Navigation, rights: StaffRights, isAtWork = false): Navigation {
  // The rights are loaded again whenever the app comes to the foreground, and have usually not changed.
  if (JSON.stringify(rights) === JSON.stringify(state.rights)) return state;
  const changed = { ...state, rights, tabs: tabsOf(rights) };
  // A person for whom no permissions have been set may stay on the current page, as long as it is one of their tabs.
  const saysNothing = Object.keys(rights.permissions).length === 0;
  const mayStay = saysNothing || (state.rights && isAtWork);
  if (state.navigated || (mayStay && isTab(changed, state.current))) return changed;
  // Nothing has rendered before the first rights arrive. Forget the default page, so that it is not mounted if the
  // person starts on another one.
  const visited = state.rights ? state.visited : [];
  return show({ ...changed, visited }, getLandingPage(changed.tabs, rights.nav) ?? state.current);
}

function applyEvent(state: Navigation, event: NavigationEvent): Navigation {
  switch (event.type) {
    case 'navigate':
      return navigate(state, event.to);
    case 'asked for':
      return askFor(state, event.page, event.tab);
    case 'swipe':
      // Ignored while another page covers the tabs.
      return isTab(state, state.current) ? navigate(state, event.to) : state;
    case 'back':
      return back(state);
    case 'rights changed':
      return changeRights(state, event.rights, event.isAtWork);
    case 'signed out':
      // The next person starts on a page of their own, and cannot go back to what was open before.
      return INITIAL_NAVIGATION;
  }
}

/** The reducer for all navigation. If the person may not open the new page, the first tab is shown instead. */
export function navigationReducer(state: Navigation, event: NavigationEvent): Navigation {
  const next = applyEvent(state, event);
  return mayOpen(next, next.current) ? next : show(next, firstTab(next));
}

/** Whether the phone's back button goes back within the app. If not, the page or the system handles it. */
export const canGoBack = (state: Navigation): boolean =>
  navigationReducer(state, { type: 'back' }).current !== state.current;
