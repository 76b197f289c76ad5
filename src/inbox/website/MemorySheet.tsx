import { ScrollView, StyleSheet, useWindowDimensions } from 'react-native';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import { LoadingOrFailedState } from '../../foundation/kit/LoadState';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { Text } from '../../foundation/kit/Text';
import type { Id } from '../../foundation/records/ids';
import { colors, SCREEN_X, type } from '../../foundation/look/tokens';
import { usePageData } from '../../foundation/data/usePageData';
import { type CustomerAiMemory, fetchCustomerAiMemory } from '../aiSecurity/aiSecurityClient';

/** Sheet with what the AI assistant remembers about a customer. */
export function MemorySheet({ customerId, onClose }: { customerId: Id; onClose: () => void }) {
  const { height } = useWindowDimensions();
  const { data, error, retry } = usePageData({
    active: true,
    params: customerId,
    read: fetchCustomerAiMemory,
    fallbackError: 'Could not load',
  });
  return (
    <BottomSheet visible onClose={onClose} style={{ maxHeight: height * 0.7 }}>
      <SheetHeader
        title="What The AI Remembers"
        subtitle="Opening this is logged with your name. Use it only to serve this customer."
        onClose={onClose}
      />
      {data ? <Memory {...data} /> : <LoadingOrFailedState icon="lock" problem={error} onRetry={retry} />}
    </BottomSheet>
  );
}

const Memory = ({ opt_out, channels, facts, summary }: CustomerAiMemory) => (
  <ScrollView style={styles.scroll} contentContainerStyle={styles.content}>
    {opt_out && <Text style={styles.fact}>The customer asked us not to remember past chats.</Text>}
    {!!channels && <Text style={styles.fact}>Talked on: {channels}</Text>}
    {facts.map((fact) => (
      <Text key={fact} style={styles.fact}>
        • {fact}
      </Text>
    ))}
    {!facts.length && !opt_out && <Text style={styles.fact}>Nothing remembered yet.</Text>}
    {!!summary && <Text style={styles.summary}>{summary}</Text>}
  </ScrollView>
);

const styles = StyleSheet.create({
  scroll: { flexGrow: 0, flexShrink: 1 },
  content: { gap: 8, paddingHorizontal: SCREEN_X, paddingVertical: 14 },
  fact: { ...type.text, color: colors.text },
  summary: { marginTop: 6, ...type.textSmall, lineHeight: 20, color: colors.textMuted },
});
