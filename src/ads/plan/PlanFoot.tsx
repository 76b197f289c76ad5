import { StyleSheet, View } from 'react-native';
import { RemoveButton } from '../../foundation/kit/RemoveButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { AdButton } from '../kit/AdButton';
import { rupeesOrDash } from '../kit/adLabels';
import type { AdsDraft } from './planRecords';
import { isPlanEditable, planDailyCost } from './planRules';

type Props = {
  plan: AdsDraft;
  /**
   * The monthly budget, without which nothing can be published: 0 if none is set, undefined until it has
   * loaded.
   */
  monthly: number | undefined;
  /** Error messages. They are shown here because the foot is always visible. */
  problems: (string | false | undefined)[];
  /** Names of the changes in progress. The plan cannot be published meanwhile. */
  busy: string[];
  /**
   * Whether a new daily budget was typed and not saved. Publishing is then blocked, because it would use the
   * previous budget.
   */
  isUnsaved: boolean;
  onPreview: () => void;
  onDiscard: () => void;
  onPublish: () => void;
};

/** The buttons of a campaign plan: preview, discard and publish. */
export function PlanFoot({
  plan,
  monthly,
  problems,
  busy,
  isUnsaved,
  onPreview,
  onDiscard,
  onPublish,
}: Props) {
  const { status, spec } = plan;
  const mayPublish = isPlanEditable(plan);
  const hint = monthly
    ? isUnsaved && 'Publish se pehle naya daily budget Save kijiye.'
    : monthly === 0
      ? 'Publish se pehle Controls tab mein monthly budget set kijiye.'
      : 'Monthly budget abhi load nahi hua.';
  return (
    <>
      {[...new Set(problems)].map(
        (text) =>
          !!text && (
            <Text key={text} accessibilityRole="alert" style={styles.problem}>
              {text}
            </Text>
          ),
      )}
      {mayPublish && !!hint && <Text style={styles.hint}>{hint}</Text>}
      <View style={styles.buttons}>
        <AdButton
          kind="ghost"
          icon="eye"
          text="Preview"
          disabled={!spec.ads.length && !spec.google?.enabled}
          style={styles.button}
          onPress={onPreview}
        />
        {status === 'draft' && (
          <RemoveButton
            label="Discard the plan"
            size={46}
            busy={busy.includes('discard')}
            onPress={onDiscard}
          />
        )}
        {mayPublish && (
          <AdButton
            kind="success"
            icon="send"
            text={status === 'failed' ? 'Try Again' : `Publish · ${rupeesOrDash(planDailyCost(spec))}/day`}
            disabled={!!hint || busy.length > 0}
            style={[styles.button, styles.publish]}
            busy={busy.includes('publish')}
            onPress={() => {
              haptics.medium();
              onPublish();
            }}
          />
        )}
        {status === 'published' && <Text style={styles.live}>Live ✓</Text>}
      </View>
    </>
  );
}

const styles = StyleSheet.create({
  hint: { ...type.labelStrong, color: colors.warning, textAlign: 'center' },
  buttons: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  button: { minHeight: 46, paddingVertical: 6, borderRadius: radius.sm },
  publish: { flex: 1 },
  live: { flex: 1, ...type.title, color: colors.success, textAlign: 'center' },
  problem: {
    paddingHorizontal: 12,
    paddingVertical: 9,
    borderRadius: radius.sm,
    ...type.labelStrong,
    color: colors.danger,
    backgroundColor: colors.dangerGround,
    overflow: 'hidden',
  },
});
