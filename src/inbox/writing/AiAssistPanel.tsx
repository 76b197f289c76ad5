import { ActivityIndicator, ScrollView, StyleSheet, View } from 'react-native';
import { Icon } from '../../foundation/kit/Icon';
import { IconButton } from '../../foundation/kit/IconButton';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import type { AiAssistResult } from '../inboxClient';

type Props = {
  data: AiAssistResult | null;
  loading: boolean;
  /** Puts the suggested reply into the composer. */
  onUseDraft: (text: string) => void;
  onActionPress: (action: string) => void;
  onClose: () => void;
};

/** Panel above the messages with the AI assistant's summary, suggested reply and actions. */
export function AiAssistPanel({ data, loading, onUseDraft, onActionPress, onClose }: Props) {
  if (!loading && !data) return null;
  return (
    <View style={styles.panel}>
      <View style={[styles.head, styles.heading]}>
        <Icon name="zap" size={17} color={colors.upiPurple} />
        <Text accessibilityRole="header" style={styles.title}>
          AI Smart Assistant
        </Text>
        <IconButton icon="x" label="Close assistant" size={34} iconSize={16} onPress={onClose} />
      </View>
      {loading || !data ? (
        <View style={styles.reading}>
          <ActivityIndicator size="small" color={colors.upiPurple} />
          <Text style={styles.text}>Reading & analyzing conversation…</Text>
        </View>
      ) : (
        <Advice data={data} onUseDraft={onUseDraft} onActionPress={onActionPress} />
      )}
    </View>
  );
}

type AdviceProps = Pick<Props, 'onUseDraft' | 'onActionPress'> & { data: AiAssistResult };

const Advice = ({ data: { summary, draft, actions }, onUseDraft, onActionPress }: AdviceProps) => (
  <ScrollView style={styles.scroll} contentContainerStyle={styles.advice} keyboardShouldPersistTaps="handled">
    {!summary && !draft && !actions.length && (
      <Text style={styles.text}>The assistant has nothing to add to this chat.</Text>
    )}
    {!!summary && <Text style={styles.text}>{summary}</Text>}
    {!!draft && (
      <View style={styles.draft}>
        <View style={styles.head}>
          <Text style={styles.suggested}>Suggested Reply</Text>
          <SoftButton
            icon="corner-down-left"
            text="Use Draft"
            color={colors.upiPurple}
            background={colors.upiSoft}
            onPress={() => onUseDraft(draft)}
          />
        </View>
        <Text style={styles.text}>{draft}</Text>
      </View>
    )}
    {actions.length > 0 && (
      <View style={styles.actions}>
        {actions.map(({ label, action }) => (
          <SoftButton
            key={`${action} ${label}`}
            icon="zap"
            text={label}
            color={colors.upiPurple}
            background={colors.upiSoft}
            onPress={() => onActionPress(action)}
          />
        ))}
      </View>
    )}
  </ScrollView>
);

const styles = StyleSheet.create({
  panel: {
    flexShrink: 1,
    paddingBottom: 4,
    borderBottomWidth: 1,
    borderBottomColor: colors.border,
    backgroundColor: colors.violetPale,
  },
  head: { flexDirection: 'row', alignItems: 'center', gap: 8 },
  heading: { paddingLeft: SCREEN_X, paddingRight: 10, paddingVertical: 6 },
  title: { flex: 1, ...type.heading, color: colors.upiPurple },
  reading: { flexDirection: 'row', alignItems: 'center', gap: 10, padding: SCREEN_X },
  scroll: { flexGrow: 0, flexShrink: 1, maxHeight: 300 },
  advice: { gap: 10, paddingHorizontal: SCREEN_X, paddingBottom: 10 },
  text: { ...type.textSmall, lineHeight: 20, color: colors.text },
  draft: {
    gap: 6,
    padding: 10,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.violetLine,
    backgroundColor: colors.surface,
  },
  suggested: { flex: 1, ...type.tag, color: colors.textSecondary },
  actions: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
});
