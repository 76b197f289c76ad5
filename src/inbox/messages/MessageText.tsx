import { StyleSheet, type TextProps } from 'react-native';
import { Text } from '../../foundation/kit/Text';
import { openOutsideLink } from '../../foundation/links/outsideLinks';
import { type } from '../../foundation/look/tokens';
import { renderRich } from './richText';
import { chatColors } from './bubbleLook';

type Props = {
  text: string;
  style: TextProps['style'];
  /** Called on a long press on a link. */
  onHold: () => void;
};

/** A message's text with bold, italic and struck-out words, and links that can be tapped. */
export const MessageText = ({ text, style, onHold }: Props) => (
  <Text style={style}>
    {renderRich(text).map((run, place) =>
      run.kind === 'plain' ? (
        run.text
      ) : (
        <Text
          // Indexes are safe as keys, because the runs only change together with the text.
          // oxlint-disable-next-line react/no-array-index-key
          key={place}
          style={styles[run.kind]}
          {...(run.kind === 'link' && {
            accessibilityRole: 'link',
            onPress: () => void openOutsideLink(run.url),
            onLongPress: onHold,
          })}
        >
          {run.text}
        </Text>
      ),
    )}
  </Text>
);

const styles = StyleSheet.create({
  bold: type.strong,
  italic: { fontStyle: 'italic' },
  strike: { textDecorationLine: 'line-through' },
  link: { color: chatColors.link, textDecorationLine: 'underline' },
});
