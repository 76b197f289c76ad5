import { ScrollView, StyleSheet, View } from 'react-native';
import { BigButton } from '../../foundation/kit/BigButton';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { IconDisc } from '../../foundation/kit/IconDisc';
import { SheetButtons } from '../../foundation/kit/SheetButtons';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';
import type { VerifyIssue, VerifyResult } from '../productWrites';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Look = { rank: number; text: string; color: string; icon: FeatherName };

const REMARK: Look = { rank: 2, text: 'Please Check', color: colors.textMuted, icon: 'alert-circle' };
const LOOKS: Partial<Record<string, Look>> = lookupTable({
  block: { rank: 0, text: 'Must Fix', color: colors.danger, icon: 'x-circle' },
  fix: { rank: 1, text: 'Suggested Fix', color: colors.warning, icon: 'edit-2' },
});
const lookOf = ({ severity }: VerifyIssue): Look => LOOKS[severity] ?? REMARK;

type Props = {
  visible: boolean;
  result: VerifyResult | null;
  productName: string;
  onApplyFix: (issue: VerifyIssue) => void;
  onFixAllAndSave: () => void;
  onSaveAnyway: () => void;
  onClose: () => void;
};

/**
 * Shows the problems that the back office has found in a product before saving, the most serious first. The caller
 * applies the corrections.
 */
export function ProductVerifyModal({
  visible,
  result,
  productName,
  onApplyFix,
  onFixAllAndSave,
  onSaveAnyway,
  onClose,
}: Props) {
  const issues = [...(result?.issues ?? [])].sort((one, other) => lookOf(one).rank - lookOf(other).rank);
  const isBlocked = issues.some(({ severity }) => severity === 'block');
  const fixes = issues.filter(({ severity, fix }) => severity === 'fix' && fix).length;
  const [icon, color, title] = isBlocked
    ? (['octagon', colors.danger, 'Cannot Save Yet'] as const)
    : fixes
      ? (['edit-2', colors.warning, 'Found Some Fixes'] as const)
      : (['check-circle', colors.success, 'Please Check These'] as const);

  return (
    <BottomSheet visible={visible} onClose={onClose}>
      <View style={styles.head}>
        <IconDisc icon={icon} color={color} />
        <View style={styles.heading}>
          <SheetHeader title={title} subtitle={productName || 'New product'} onClose={onClose} />
        </View>
      </View>
      <ScrollView
        style={styles.scroll}
        contentContainerStyle={styles.issues}
        keyboardShouldPersistTaps="handled"
      >
        {issues.map((issue) => (
          <Issue key={JSON.stringify(issue)} issue={issue} onUse={onApplyFix} />
        ))}
        {result && !result.checkedWithAi && (
          <Text style={styles.note}>
            Spelling was checked with the shop&apos;s own word list. The AI check was skipped this time —
            basic checks still ran.
          </Text>
        )}
      </ScrollView>
      {isBlocked ? (
        <View style={styles.foot}>
          <BigButton text="Go Back & Edit" onPress={onClose} />
        </View>
      ) : (
        <SheetButtons
          cancelLabel="Go Back & Edit"
          submitLabel={fixes ? `Fix ${fixes > 1 ? `All ${fixes} ` : ''}& Save` : 'Save Anyway'}
          onCancel={onClose}
          onSubmit={fixes ? onFixAllAndSave : onSaveAnyway}
        />
      )}
    </BottomSheet>
  );
}

function Issue({ issue, onUse }: { issue: VerifyIssue; onUse: (issue: VerifyIssue) => void }) {
  const { text, color, icon } = lookOf(issue);
  return (
    <View style={styles.issue}>
      <View style={styles.kind}>
        <Icon name={icon} size={15} color={color} />
        <Text style={[styles.kindText, { color }]}>{text}</Text>
      </View>
      <Text style={styles.message}>{issue.message}</Text>
      {!!issue.fix && (
        <SoftButton
          icon="check"
          text={`Use “${issue.fix}”`}
          style={styles.use}
          onPress={() => onUse(issue)}
        />
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  head: { flexDirection: 'row', alignItems: 'center', paddingLeft: SCREEN_X },
  heading: { flex: 1 },
  scroll: { flexGrow: 0, flexShrink: 1, maxHeight: 380 },
  issues: { gap: 10, paddingHorizontal: SCREEN_X, paddingVertical: 14 },
  issue: {
    gap: 6,
    padding: 12,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
    backgroundColor: colors.surfaceSoft,
  },
  kind: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  kindText: type.tag,
  message: { ...type.text, color: colors.text },
  use: { alignSelf: 'flex-start', height: 'auto', minHeight: 40, paddingVertical: 8 },
  note: { ...type.label, textAlign: 'center', color: colors.textFaint },
  foot: { paddingHorizontal: SCREEN_X, paddingTop: 8 },
});
