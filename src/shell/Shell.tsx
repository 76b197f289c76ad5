import { type Dispatch, memo, useEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { KeyboardShell } from '../foundation/kit/KeyboardShell';
import { OfflineBanner } from '../foundation/offline/OfflineBanner';
import { colors } from '../foundation/tokens';
import { useBackButton } from '../foundation/useBackButton';
import { haptics } from '../platform/haptics';
import { useKeyboard } from '../platform/keyboard';
import { Pager } from '../platform/Pager';
import { canAccess, OwnRights } from './access';
import { BottomNav } from './BottomNav';
import { canGoBack, isTab, type Navigation, type NavigationEvent } from './navigation';
import { PAGE_BY_KEY, PAGES, type PageKey } from './pages';
import { QuickSwitchFab } from './QuickSwitchFab';
import { type PageInputs, preloadScreens, SCREENS } from './screens';

type Props = {
  /** False while the sign-in screen covers the pages: they rest, and look for news when it goes. */
  inFront: boolean;
  place: Navigation;
  move: Dispatch<NavigationEvent>;
  leave: () => void;
};

/** The signed-in app: the tabs side by side, any other page over them, and the bars below. */
export function Shell({ inFront, place, move, leave }: Props) {
  const { current, history, tabs, visited, rights } = place;
  const keyboard = useKeyboard();
  const [inboxChatOpen, setInboxChatOpen] = useState(false);

  const onTab = isTab(place, current);
  const inChat = inboxChatOpen && current === 'whatsapp';
  const showsTabBar = onTab && !keyboard.visible && !inChat;

  // A page over the tabs leaves the last one in front.
  const lastTab = [...history, current].findLast((page) => isTab(place, page));
  const shownTab = tabs.findIndex(({ key }) => key === lastTab);

  const navigate = (to: PageKey): void => move({ type: 'navigate', to });
  const inputs: ShellInputs = {
    onNavigate: navigate,
    onBack: () => move({ type: 'back' }),
    onLogoutSuccess: leave,
    permissions: rights?.permissions ?? {},
    role: rights?.role,
    nav: rights?.nav,
    pendingOrdersCount: 0,
    onChatActiveChange: setInboxChatOpen,
    onNavigateToPos: () => navigate('pos'),
    initialTab: 'studio',
  };

  function swipe(index: number): void {
    const to = tabs[index]?.key;
    if (!to || to === current) return;
    haptics.selection();
    move({ type: 'swipe', to });
  }

  useBackButton('shell', () => {
    if (inChat || !canGoBack(place)) return false;
    move({ type: 'back' });
    return true;
  });

  useEffect(() => {
    const open = PAGES.map(({ key }) => key).filter((key) => !rights || canAccess(key, rights));
    return preloadScreens([...tabs.map(({ key }) => key), ...open]);
  }, [tabs, rights]);

  return (
    <View style={styles.shell}>
      <View style={styles.fill}>
        <KeyboardShell enabled={!PAGE_BY_KEY[current].keyboardFree}>
          <View style={styles.fill} aria-hidden={!onTab}>
            <Pager index={Math.max(0, shownTab)} swipeEnabled={onTab && !inChat} onSwipe={swipe}>
              {tabs.map(({ key }) => (
                <PageSlot
                  key={key}
                  page={visited.includes(key) ? key : null}
                  active={inFront && key === current}
                  inputs={inputs}
                />
              ))}
            </Pager>
          </View>
          {!onTab && (
            <View style={styles.over}>
              <PageSlot key={current} page={current} active={inFront} inputs={inputs} />
            </View>
          )}
        </KeyboardShell>
        <QuickSwitchFab
          visible={!onTab && !keyboard.visible}
          currentPage={current}
          onNavigate={navigate}
          permissions={rights?.permissions}
          role={rights?.role}
        />
      </View>
      {!keyboard.visible && <OfflineBanner padBottom={!showsTabBar} />}
      {showsTabBar && (
        <BottomNav
          active={current}
          onChange={navigate}
          permissions={rights?.permissions}
          role={rights?.role}
          nav={rights?.nav}
        />
      )}
    </View>
  );
}

type ShellInputs = Omit<PageInputs, 'page' | 'active'>;
type SlotProps = { page: PageKey | null; active: boolean; inputs: ShellInputs };

/** Moving between tabs redraws the two that it concerns and leaves the others alone. */
const PageSlot = memo(function PageSlot({ page, active, inputs }: SlotProps) {
  const { permissions, role } = inputs;
  return (
    page && (
      <OwnRights value={{ permissions, role }}>{SCREENS[page].draw({ ...inputs, page, active })}</OwnRights>
    )
  );
});

const styles = StyleSheet.create({
  shell: { flex: 1, backgroundColor: colors.bg },
  fill: { flex: 1 },
  over: { ...StyleSheet.absoluteFill, backgroundColor: colors.bg },
});
