import { useState } from 'react';
import { StyleSheet } from 'react-native';
import { BigButton } from '../../foundation/kit/BigButton';
import { BottomBar } from '../../foundation/kit/BottomBar';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { colors, SCREEN_X } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { haptics } from '../../platform/haptics';
import { saveTally, type TallyOutcome } from './saveTally';
import { countTallyViews, type TallyRows } from './tallyRows';
import { useTally } from './tallyStore';

type Props = {
  rows: TallyRows;
  /** Called with null when nothing was counted. */
  onSaved: (outcome: TallyOutcome | null) => void;
};

export function TallySaveBar({ rows, onSaved }: Props) {
  const day = useTally();
  const [progress, setProgress] = useState('');
  const { running: isSaving, start } = useNamedLock('stock tally');
  const { changed } = countTallyViews(rows, day);

  const save = (): Promise<void> =>
    start(async () => {
      haptics.medium();
      const outcome = await saveTally(rows, (sent, all) => setProgress(`${sent}/${all}`));
      if (outcome !== undefined) onSaved(outcome);
      setProgress('');
    });

  return (
    <BottomBar least={10} style={styles.bar}>
      <TitleAndSubtitle
        title={changed ? `${changed} item${changed > 1 ? 's' : ''} changed` : 'No changes yet'}
        sub="Type the shelf count · Next moves down"
        strong
      />
      <BigButton
        text="Save All"
        busy={isSaving}
        busyText={progress || undefined}
        style={[styles.save, !Object.keys(day.typed).length && !isSaving && styles.dim]}
        onPress={() => void save()}
      />
    </BottomBar>
  );
}

const styles = StyleSheet.create({
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    paddingHorizontal: SCREEN_X,
    paddingTop: 10,
    borderTopWidth: 1,
    borderTopColor: colors.border,
    backgroundColor: colors.surface,
  },
  save: { minWidth: 104 },
  dim: { opacity: 0.5 },
});
