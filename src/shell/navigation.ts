import type { PermissionMap } from '../foundation/session/permissions';
import { canAccess } from '../pages/access';
import type { Page, PageKey } from '../pages/pages';
import { getLandingPage, getVisibleTabs, type Nav } from './tabs';
import { wordTable } from '../foundation/texts/wordTable';

const LONGEST_HISTORY = 30;

/** What the back office lets a person do and where it sends them. */
export type StaffRights = { permissions: PermissionMap; role?: string; nav?: Nav };

/** Where the person is in the app, how they came there and what they may open. */
export type Navigation = {
  current: PageKey;
  /** The pages left behind, oldest first. */
  history: readonly PageKey[];
  /** Until somebody has chosen a page, the app chooses one. */
  navigated: boolean;
  /** Every page that has been current in this run: a tab among them keeps its screen. */
  visited: readonly PageKey[];
  /** Null while no staff record is held. */
  rights: StaffRights | null;
  tabs: readonly Page[];
  /** On which of its tabs the ads page opens. Each time that somebody asks for one it opens afresh. */
  ads: { tab: string; asked: number };
};

export type NavigationEvent =
  | { type: 'navigate'; to: PageKey }
  /** By a notification or a link. */
  | { type: 'asked for'; page: PageKey; tab?: string }
  /** The pager was moved by hand. */
  | { type: 'swipe'; to: PageKey }
  | { type: 'back' }
  /** Whoever has begun something where they are stays there: rights come late on a slow line. */
  | { type: 'rights changed'; rights: StaffRights; isAtWork?: boolean }
  | { type: 'signed out' };

export const isTab = ({ tabs }: Pick<Navigation, 'tabs'>, page: PageKey): boolean =>
  tabs.some(({ key }) => key === page);

const tabsOf = (rights: StaffRights | null): readonly Page[] =>
  getVisibleTabs(rights?.permissions, rights?.role, rights?.nav);

export const START: Navigation = {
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

/** Without a staff record nothing is known about the person, so every page counts as open. */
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

/** What notifications and links count among the ads, and is a page of its own here. */
const NOT_AMONG_ADS: Record<string, PageKey | undefined> = wordTable({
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

/** To the last page that is another one and still open; with none left, to the first tab. */
function back(state: Navigation): Navigation {
  const at = state.history.findLastIndex((page) => page !== state.current && mayOpen(state, page));
  const page = state.history[at] ?? firstTab(state);
  const ads = state.current === 'ads' ? { ...state.ads, tab: START.ads.tab } : state.ads;
  return show({ ...state, ads, history: state.history.slice(0, Math.max(at, 0)) }, page);
}

function changeRights(state: Navigation, rights: StaffRights, isAtWork = false): Navigation {
  // The rights are read again at every return to the front, mostly with the same answer.
  if (JSON.stringify(rights) === JSON.stringify(state.rights)) return state;
  const changed = { ...state, rights, tabs: tabsOf(rights) };
  // As long as nobody has said what the person may do, the start page will do, where it is one of their tabs.
  const saysNothing = Object.keys(rights.permissions).length === 0;
  const mayStay = saysNothing || (state.rights && isAtWork);
  if (state.navigated || (mayStay && isTab(changed, state.current))) return changed;
  // With the first rights nothing is drawn yet: the start page is not created behind the landing page.
  const visited = state.rights ? state.visited : [];
  return show({ ...changed, visited }, getLandingPage(changed.tabs, rights.nav) ?? state.current);
}

function step(state: Navigation, event: NavigationEvent): Navigation {
  switch (event.type) {
    case 'navigate':
      return navigate(state, event.to);
    case 'asked for':
      return askFor(state, event.page, event.tab);
    case 'swipe':
      // A page that lies over the tabs is not left by what moves beneath it.
      return isTab(state, state.current) ? navigate(state, event.to) : state;
    case 'back':
      return back(state);
    case 'rights changed':
      return changeRights(state, event.rights, event.isAtWork);
    case 'signed out':
      // The next person lands on a page of their own, with no way back into what was seen before.
      return START;
  }
}

/** The one rule by which the app moves between its pages. Nobody stays on a page that is closed to them. */
export function navigation(state: Navigation, event: NavigationEvent): Navigation {
  const next = step(state, event);
  return mayOpen(next, next.current) ? next : show(next, firstTab(next));
}

/** Whether the phone's back button has somewhere to go, or belongs to the page and the system. */
export const canGoBack = (state: Navigation): boolean =>
  navigation(state, { type: 'back' }).current !== state.current;
