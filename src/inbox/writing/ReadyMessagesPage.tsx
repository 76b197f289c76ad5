import { Pressable, ScrollView, StyleSheet } from 'react-native';
import { centeredColumn, panel } from '../../foundation/look/formStyles';
import { ignoreStrayTaps } from '../../foundation/kit/strayTaps';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { IconDisc } from '../../foundation/kit/IconDisc';
import { PageSheet } from '../../foundation/kit/PageSheet';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { colors, SCREEN_X } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';

export type ReadyMessage = { key: string; icon: FeatherName; title: string; text: string };

type Props = {
  visible: boolean;
  title: string;
  subtitle?: string;
  messages: readonly ReadyMessage[];
  /** Shown at the end of each row. */
  endIcon: FeatherName;
  empty?: string;
  onSend: (key: string) => void;
  onClose: () => void;
};

/** Page for picking a ready-made message, whose text the back office writes. It closes after the choice. */
export const ReadyMessagesPage = ({
  visible,
  title,
  subtitle,
  messages,
  endIcon,
  empty = '',
  onSend,
  onClose,
}: Props) => (
  <PageSheet closable visible={visible} title={title} subtitle={subtitle} onBack={onClose}>
    <ScrollView contentContainerStyle={styles.list}>
      {!messages.length && <EmptyState icon="inbox" text={empty} />}
      {messages.map(({ key, icon, title, text }) => (
        <Pressable
          key={key}
          accessibilityRole="button"
          accessibilityLabel={title}
          accessibilityHint={text}
          onPress={ignoreStrayTaps(() => {
            haptics.selection();
            onSend(key);
            onClose();
          })}
          style={({ pressed }) => [panel, styles.row, pressed && { backgroundColor: colors.surfaceSoft }]}
        >
          <IconDisc icon={icon} />
          <TitleAndSubtitle title={title} sub={text} />
          <Icon name={endIcon} size={17} color={colors.textMuted} />
        </Pressable>
      ))}
    </ScrollView>
  </PageSheet>
);

const styles = StyleSheet.create({
  list: { ...centeredColumn(640), gap: 10, padding: SCREEN_X },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 64, padding: 12 },
});
