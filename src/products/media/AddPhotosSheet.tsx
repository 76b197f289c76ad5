import { Pressable, StyleSheet, View } from 'react-native';
import { BottomSheet } from '../../foundation/kit/BottomSheet';
import type { FeatherName } from '../../foundation/kit/Icon';
import { IconDisc } from '../../foundation/kit/IconDisc';
import { SheetHeader } from '../../foundation/kit/SheetHeader';
import { Text } from '../../foundation/kit/Text';
import { TwoLines } from '../../foundation/kit/TwoLines';
import { colors, radius, SCREEN_X, type } from '../../foundation/look/tokens';

type Props = { visible: boolean; onClose: () => void; onTake: () => void; onChoose: () => void };

/** Where new photos come from. */
export const AddPhotosSheet = ({ visible, onClose, onTake, onChoose }: Props) => (
  <BottomSheet visible={visible} onClose={onClose}>
    <SheetHeader title="Add Photos" subtitle="Choose where to upload images from" onClose={onClose} />
    <View style={styles.choices}>
      <Choice
        icon="camera"
        text="Take Photo with Camera"
        note="Capture a fresh product shot"
        onPress={onTake}
      />
      <Choice
        icon="image"
        text="Choose from Gallery / Files"
        note="Select multiple photos or files (up to 30)"
        onPress={onChoose}
      />
      <Pressable accessibilityRole="button" onPress={onClose} style={styles.cancel}>
        <Text style={styles.cancelText}>Cancel</Text>
      </Pressable>
    </View>
  </BottomSheet>
);

type ChoiceProps = { icon: FeatherName; text: string; note: string; onPress: () => void };

const Choice = ({ icon, text, note, onPress }: ChoiceProps) => (
  <Pressable
    accessibilityRole="button"
    accessibilityLabel={text}
    onPress={onPress}
    style={({ pressed }) => [styles.choice, pressed && styles.pressed]}
  >
    <IconDisc icon={icon} size={44} />
    <TwoLines title={text} sub={note} strong />
  </Pressable>
);

const styles = StyleSheet.create({
  choices: { gap: 10, paddingHorizontal: SCREEN_X, paddingTop: 14 },
  choice: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 12,
    padding: 14,
    borderRadius: radius.sm,
    borderWidth: 1,
    borderColor: colors.border,
  },
  pressed: { backgroundColor: colors.surfaceMuted },
  cancel: { height: 48, alignItems: 'center', justifyContent: 'center' },
  cancelText: { ...type.name, color: colors.textSecondary },
});
