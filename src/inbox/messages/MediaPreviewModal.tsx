import { type ReactNode, useState } from 'react';
import { ActivityIndicator, Pressable, StatusBar, StyleSheet, View } from 'react-native';
import { showErrorAlert, showSuccessAlert } from '../../foundation/alerts/alertStore';
import { BigButton } from '../../foundation/kit/BigButton';
import { type FeatherName, Icon } from '../../foundation/kit/Icon';
import { IconButton } from '../../foundation/kit/IconButton';
import { Modal } from '../../foundation/kit/Modal';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { openOutsideLink, openWebPage } from '../../foundation/links/outsideLinks';
import { minutesAndSeconds } from '../../foundation/texts/time';
import { colors, radius, tabularDigits, type } from '../../foundation/look/tokens';
import { useInsets } from '../../foundation/look/useInsets';
import { clipboard } from '../../platform/clipboard';
import { formatWhatsAppTime } from '../chatRecords';
import { chatColors } from './bubbleLook';
import { saveMediaToPhone, shareMedia } from './mediaFiles';
import { mediaFileName, type MediaPreviewItem } from './mediaPreview';
import { fileExtensionBadge } from './messageContent';
import { useAudioPlayer } from './useAudioPlayer';
import { ZoomableImage } from './ZoomableImage';

type Props = { visible: boolean; item: MediaPreviewItem | null; onClose: () => void };

/** Full-screen viewer for a message's photo, file, recording or location. */
export const MediaPreviewModal = ({ visible, item, onClose }: Props) => (
  <Modal visible={visible && !!item} animationType="fade" avoidKeyboard={false} onRequestClose={onClose}>
    {item && <Viewer key={item.url} item={item} onClose={onClose} />}
  </Modal>
);

function Viewer({ item, onClose }: { item: MediaPreviewItem; onClose: () => void }) {
  const insets = useInsets();
  const [isBusy, setBusy] = useState(false);
  const time = formatWhatsAppTime(item.timestamp);

  const run = (work: (item: MediaPreviewItem) => Promise<void>) => async (): Promise<void> => {
    if (!item.url || isBusy) return;
    setBusy(true);
    await work(item);
    setBusy(false);
  };
  const download = run(saveMediaToPhone);
  const copy = (): Promise<void> =>
    clipboard.copy(item.url).then(
      () => showSuccessAlert('Link Copied', 'Media link copied to clipboard'),
      () => showErrorAlert('Link Not Copied', 'The phone’s clipboard did not take it.'),
    );

  return (
    <View style={[styles.page, { paddingTop: insets.top, paddingBottom: insets.bottom }]}>
      <StatusBar barStyle="light-content" />
      <View style={styles.head}>
        <IconButton icon="arrow-left" label="Back" {...ON_DARK} onPress={onClose} />
        <View style={styles.words}>
          <Text accessibilityRole="header" numberOfLines={1} style={styles.title}>
            {item.senderName || item.title || mediaFileName(item)}
          </Text>
          {!!time && <Text style={styles.time}>{time}</Text>}
        </View>
        <IconButton icon="link" label="Copy link" {...ON_DARK} onPress={() => item.url && void copy()} />
        <IconButton
          icon="share-2"
          label="Share"
          {...ON_DARK}
          disabled={isBusy}
          onPress={() => void run(shareMedia)()}
        />
        <IconButton
          icon="download"
          label="Download"
          {...ON_DARK}
          disabled={isBusy}
          onPress={() => void download()}
        />
      </View>
      <View style={styles.body}>
        <Body item={item} onDownload={() => void download()} />
        {isBusy && (
          <View style={[StyleSheet.absoluteFill, styles.middle, styles.veil]}>
            <ActivityIndicator size="large" color={colors.white} />
            <Text style={styles.note}>Processing media…</Text>
          </View>
        )}
      </View>
    </View>
  );
}

function Body({ item, onDownload }: { item: MediaPreviewItem; onDownload: () => void }) {
  const { type, url, title, caption, fileSize } = item;
  const name = mediaFileName(item);
  switch (type) {
    case 'image':
      return <PhotoBody url={url} caption={caption} />;
    case 'document':
      return (
        <Card icon="file-text" badge={fileExtensionBadge(name, 5)} name={name} note={fileSize}>
          <BigButton
            text="Preview / Open Document"
            icon="eye"
            onPress={() => void openWebPage(url, colors.night)}
          />
          <SoftButton icon="download" text="Download to Phone" {...ON_DARK} onPress={onDownload} />
        </Card>
      );
    case 'audio':
      return <AudioPlayerModalBody url={url} fileName={name} />;
    case 'video':
      return (
        <Card icon="video" name={name}>
          <BigButton text="Play Video" icon="play" onPress={() => void openOutsideLink(url)} />
        </Card>
      );
    case 'location':
      return (
        <Card icon="map-pin" name={title || 'Shared Location'} note={caption}>
          <BigButton text="Open in Google Maps" icon="navigation" onPress={() => void openOutsideLink(url)} />
        </Card>
      );
    default:
      return null;
  }
}

function PhotoBody({ url, caption }: { url: string; caption: string | undefined }) {
  const [state, setState] = useState<'loading' | 'shown' | 'failed'>('loading');
  return (
    <>
      {state !== 'failed' && (
        <ZoomableImage uri={url} onLoad={() => setState('shown')} onError={() => setState('failed')} />
      )}
      {state === 'loading' && (
        <View pointerEvents="none" style={[StyleSheet.absoluteFill, styles.middle]}>
          <ActivityIndicator size="large" color={colors.white} />
          <Text style={styles.note}>Loading photo…</Text>
        </View>
      )}
      {state === 'failed' && (
        <View style={[styles.page, styles.middle]}>
          <Icon name="image" size={46} color={chatColors.tick} />
          <Text style={styles.name}>Unable to display photo</Text>
          <Text style={styles.note}>The media file might be unavailable or expired.</Text>
          <SoftButton
            icon="refresh-cw"
            text="Retry Loading"
            {...ON_DARK}
            onPress={() => setState('loading')}
          />
        </View>
      )}
      {!!caption && (
        <View pointerEvents="none" style={styles.caption}>
          <Text style={styles.captionText}>{caption}</Text>
        </View>
      )}
    </>
  );
}

function AudioPlayerModalBody({ url, fileName }: { url: string; fileName: string }) {
  const { playing, time, duration, toggle } = useAudioPlayer(url);
  const played = duration > 0 ? Math.min(1, time / duration) : 0;
  return (
    <Card icon="mic" name={fileName || 'WhatsApp Voice Note'}>
      <View style={styles.track}>
        <View style={[styles.played, { width: `${played * 100}%` }]} />
      </View>
      <View style={styles.times}>
        <Text style={styles.clock}>{minutesAndSeconds(time)}</Text>
        <Text style={styles.clock}>{minutesAndSeconds(duration)}</Text>
      </View>
      <Pressable
        accessibilityRole="button"
        accessibilityLabel={playing ? 'Pause' : 'Play'}
        onPress={toggle}
        style={styles.play}
      >
        <Icon set="mci" name={playing ? 'pause' : 'play'} size={36} color={colors.white} />
      </Pressable>
    </Card>
  );
}

type CardProps = {
  icon: FeatherName;
  badge?: string;
  name: string;
  note?: string | undefined;
  children: ReactNode;
};

const Card = ({ icon, badge, name, note, children }: CardProps) => (
  <View style={[styles.page, styles.middle]}>
    <View style={styles.card}>
      <View style={styles.middle}>
        <Icon name={icon} size={54} color={colors.white} />
        {badge && <Text style={styles.badge}>{badge}</Text>}
      </View>
      <Text numberOfLines={2} style={styles.name}>
        {name}
      </Text>
      {!!note && <Text style={styles.note}>{note}</Text>}
      {children}
    </View>
  </View>
);

const ON_DARK = { color: colors.white, background: colors.glass };

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.night },
  head: { flexDirection: 'row', alignItems: 'center', gap: 10, paddingHorizontal: 12, paddingVertical: 10 },
  words: { flex: 1 },
  title: { ...type.title, color: colors.white },
  time: { ...type.label, color: chatColors.tick },
  body: { flex: 1, overflow: 'hidden' },
  middle: { alignItems: 'center', justifyContent: 'center', gap: 12 },
  veil: { backgroundColor: colors.shade },
  caption: {
    position: 'absolute',
    right: 16,
    bottom: 24,
    left: 16,
    padding: 12,
    borderRadius: radius.sm,
    backgroundColor: colors.shade,
  },
  captionText: { ...type.text, textAlign: 'center', color: colors.white },
  card: {
    gap: 16,
    width: '86%',
    maxWidth: 420,
    padding: 24,
    borderRadius: radius.md,
    backgroundColor: colors.slate,
  },
  badge: {
    paddingHorizontal: 8,
    paddingVertical: 2,
    borderRadius: radius.xs,
    backgroundColor: chatColors.green,
    ...type.tag,
    color: colors.white,
    overflow: 'hidden',
  },
  name: {
    ...type.heading,
    lineHeight: 22,
    textAlign: 'center',
    color: colors.white,
  },
  note: { ...type.textSmall, textAlign: 'center', color: colors.textOnDark },
  track: { height: 5, borderRadius: 3, backgroundColor: colors.glass, overflow: 'hidden' },
  played: { height: 5, backgroundColor: chatColors.green },
  times: { flexDirection: 'row', justifyContent: 'space-between' },
  clock: { ...tabularDigits, ...type.label, color: colors.textOnDark },
  play: {
    alignItems: 'center',
    justifyContent: 'center',
    alignSelf: 'center',
    width: 68,
    height: 68,
    borderRadius: 34,
    backgroundColor: chatColors.green,
  },
});
