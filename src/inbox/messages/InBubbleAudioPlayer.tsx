import { useState } from 'react';
import { ActivityIndicator, Pressable, StyleSheet, View } from 'react-native';
import { Path, Svg } from '../../platform/drawing';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { minutesAndSeconds } from '../../foundation/texts/time';
import { colors, radius, tabularDigits, type } from '../../foundation/look/tokens';
import { haptics } from '../../platform/haptics';
import { chatColors } from './bubbleLook';
import { useAudioPlayer } from './useAudioPlayer';

type Props = {
  /** Empty if the note's URL is unknown. */
  audioUrl: string;
  isOutgoing?: boolean;
  /** 0 if the length is only known after loading. */
  durationSeconds?: number;
  /** Called on a long press. */
  onHold?: () => void;
};

/** The same bars for every note: the audio is not analysed to draw them. */
const BARS = [6, 10, 16, 12, 8, 14, 20, 24, 18, 12, 16, 22, 14, 8, 16, 20, 12, 18, 14, 10, 16, 22, 12, 8].map(
  (height, place) => ({ height, place, from: place / 24 }),
);

const BAR_WIDTH = 2.8;
const STRIP_WIDTH = 144;
/** All bars as one SVG path, because a view for each bar would make a chat with many notes slow to open. */
const DRAWN_BARS = BARS.map(({ height, from }) => {
  const x = BAR_WIDTH / 2 + ((STRIP_WIDTH - BAR_WIDTH) * from * BARS.length) / (BARS.length - 1);
  return `M${x.toFixed(1)} ${13 - (height - BAR_WIDTH) / 2}v${height - BAR_WIDTH}`;
}).join('');

const SPEEDS = [1, 1.5, 2];

/** Player for a voice note. Nothing is loaded before the first tap, which also plays it. */
export function InBubbleAudioPlayer({ audioUrl, isOutgoing = false, durationSeconds = 0, onHold }: Props) {
  /**
   * The URL that was started. A note gets a new URL once it is uploaded, and must not start to play by itself then.
   */
  const [started, start] = useState<string>();
  const look = { isOutgoing, onHold };
  if (started === audioUrl) return <ActiveAudioController {...{ audioUrl, durationSeconds }} {...look} />;
  return (
    <Controls
      {...look}
      icon="play"
      label="Play voice note"
      text={durationSeconds > 0 ? minutesAndSeconds(durationSeconds) : 'Voice Note'}
      speed={1}
      onPress={() => start(audioUrl)}
    />
  );
}

function ActiveAudioController({ audioUrl, isOutgoing, durationSeconds = 0, onHold }: Props) {
  const [speed, setSpeed] = useState(1);
  const { playing, buffering, time, duration, toggle, seek } = useAudioPlayer(audioUrl, speed, true);
  const total = duration || durationSeconds || 1;
  return (
    <Controls
      {...{ isOutgoing, onHold, speed }}
      icon={buffering ? undefined : playing ? 'pause' : 'play'}
      label={playing ? 'Pause voice note' : 'Play voice note'}
      text={(playing || time > 0 ? `${minutesAndSeconds(time)} / ` : '') + minutesAndSeconds(total)}
      played={Math.min(1, time / total)}
      onPress={toggle}
      onSeek={(part) => seek(part * total)}
      onSpeed={() => setSpeed(SPEEDS[SPEEDS.indexOf(speed) + 1] ?? 1)}
    />
  );
}

type ControlProps = Pick<Props, 'isOutgoing' | 'onHold'> & {
  /** Undefined shows a spinner. */
  icon: 'play' | 'pause' | undefined;
  label: string;
  text: string;
  speed: number;
  /** From 0 to 1; undefined before anything is loaded. */
  played?: number;
  onPress: () => void;
  onSeek?: (part: number) => void;
  onSpeed?: () => void;
};

function Controls({
  isOutgoing,
  onHold,
  icon,
  label,
  text,
  speed,
  played = -1,
  onPress,
  onSeek,
  onSpeed,
}: ControlProps) {
  const withHaptics = (act: () => void) => () => {
    haptics.light();
    act();
  };
  return (
    <View style={styles.note}>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={label}
        aria-busy={!icon}
        hitSlop={6}
        onPress={withHaptics(onPress)}
        onLongPress={onHold}
        style={styles.play}
      >
        {icon ? (
          <Icon set="mci" name={icon} size={22} color={colors.white} />
        ) : (
          <ActivityIndicator size="small" color={colors.white} />
        )}
      </Pressable>
      <View style={styles.middle}>
        {onSeek ? (
          <View style={styles.bars}>
            {BARS.map(({ height, place, from }) => (
              <Pressable
                key={place}
                accessibilityRole="button"
                accessibilityLabel={`Go to part ${place + 1} of ${BARS.length}`}
                hitSlop={SEEK_SLOP}
                onPress={withHaptics(() => onSeek(from))}
                style={[styles.bar, { height }, from <= played && styles.playedBar]}
              />
            ))}
          </View>
        ) : (
          <Svg width="100%" height={26} viewBox={`0 0 ${STRIP_WIDTH} 26`} preserveAspectRatio="none">
            <Path d={DRAWN_BARS} stroke={chatColors.unheard} strokeWidth={BAR_WIDTH} strokeLinecap="round" />
          </Svg>
        )}
        <View style={styles.foot}>
          <Text style={styles.time}>{text}</Text>
          <Pressable
            accessibilityRole="button"
            accessibilityLabel={`Speed ${speed}x`}
            aria-disabled={!onSpeed}
            disabled={!onSpeed}
            hitSlop={6}
            onPress={onSpeed && withHaptics(onSpeed)}
            style={styles.speed}
          >
            <Text style={styles.speedText}>{speed}x</Text>
          </Pressable>
        </View>
      </View>
      <View style={[styles.badge, isOutgoing && styles.outgoingBadge]}>
        <Icon name="mic" size={14} color={colors.white} />
      </View>
    </View>
  );
}

const SEEK_SLOP = { top: 10, bottom: 10, left: 2, right: 2 };

const styles = StyleSheet.create({
  note: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 10,
    minWidth: 230,
    maxWidth: 290,
    paddingVertical: 2,
  },
  play: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 38,
    height: 38,
    borderRadius: 19,
    backgroundColor: chatColors.green,
  },
  middle: { flex: 1, gap: 4 },
  bars: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between', height: 26 },
  bar: { width: BAR_WIDTH, borderRadius: 2, backgroundColor: chatColors.unheard },
  playedBar: { backgroundColor: chatColors.green },
  foot: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  time: { ...tabularDigits, ...type.label, color: chatColors.faintInk },
  speed: {
    paddingHorizontal: 7,
    paddingVertical: 1,
    borderRadius: radius.field,
    backgroundColor: colors.darker,
  },
  speedText: { ...type.badge, color: chatColors.faintInk },
  badge: {
    alignItems: 'center',
    justifyContent: 'center',
    width: 28,
    height: 28,
    borderRadius: 14,
    backgroundColor: chatColors.read,
  },
  outgoingBadge: { backgroundColor: chatColors.green },
});
