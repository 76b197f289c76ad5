import { createContext, type ReactNode, use } from 'react';
import { StyleSheet, View } from 'react-native';
import { useLiveData } from '../foundation/data/useLiveData';
import { Text } from '../foundation/kit/Text';
import { colors, radius, type } from '../foundation/look/tokens';
import { dotted } from '../foundation/texts/text';
import { fetchSupportRequests, type SupportRequest } from './board/supportRequests';

const READ_MS = 30_000;

type Asks = { requests: readonly SupportRequest[]; onDecided: (request: SupportRequest) => void };

const Asked = createContext<Asks>({ requests: [], onDecided: () => {} });

/** What customers ask for, read once for all that works on their orders. */
export const useCustomerAsks = (): Asks => use(Asked);

export function CustomerAsks({ active, children }: { active: boolean; children: ReactNode }) {
  const { data, change, reload } = useLiveData(fetchSupportRequests, READ_MS, active);
  const onDecided = (decided: SupportRequest): void => {
    change((all) => all.filter(({ id }) => id !== decided.id));
    void reload();
  };
  return <Asked value={{ requests: data ?? [], onDecided }}>{children}</Asked>;
}

export const isCancel = ({ kind }: SupportRequest): boolean => kind === 'cancel';

export const askTitle = (request: SupportRequest): string =>
  isCancel(request) ? 'Cancel Request' : 'Problem Report';

/** Whoever packs an order or brings it learns here that its customer wants it no more, or has complained. */
export function AsksAbout({ orderId }: { orderId: number | undefined }) {
  return useCustomerAsks()
    .requests.filter(({ order_id }) => Number(order_id) === orderId)
    .map((request) => (
      <View key={request.id} accessibilityRole="alert" style={styles.ask}>
        <Text style={styles.title}>{dotted(askTitle(request), isCancel(request) && request.why_label)}</Text>
        {!!request.reason && <Text style={styles.words}>“{request.reason}”</Text>}
      </View>
    ));
}

const styles = StyleSheet.create({
  // The card around it takes the taps on its words.
  ask: {
    pointerEvents: 'none',
    marginVertical: 4,
    padding: 10,
    borderRadius: radius.sm,
    backgroundColor: colors.dangerSoft,
  },
  title: { ...type.name, color: colors.dangerStrong },
  words: { ...type.textSmall, color: colors.text },
});
