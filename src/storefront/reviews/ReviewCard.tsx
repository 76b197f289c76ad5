import { useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { ProductPicture } from '../../catalogue/ProductPicture';
import { showQuestionAlert } from '../../foundation/alerts/alertStore';
import { panel } from '../../foundation/look/formStyles';
import { SideBySide } from '../../foundation/kit/SideBySide';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { openTelephone } from '../../foundation/links/outsideLinks';
import { joinWithDots } from '../../foundation/texts/text';
import { clockLabel, dateLabel, readServerTime, serverTime } from '../../foundation/texts/time';
import { colors, radius, SECTION_Y, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { haptics } from '../../platform/haptics';
import { Photo } from '../../platform/Photo';
import type { StoreReview } from './reviewsClient';

type Props = {
  review: StoreReview;
  onApprove: (review: StoreReview) => Promise<void>;
  onDelete: (review: StoreReview) => Promise<void>;
  onPhoto: (url: string) => void;
};

/** For example "5 Mar 2025, 02:30 pm"; empty if the text is not a time. */
function timeLabel(text: string): string {
  const date = readServerTime(text);
  return date ? `${dateLabel(serverTime(date.getTime()))}, ${clockLabel(date)}` : '';
}

/** A customer's review, with buttons to approve and to delete it. */
export function ReviewCard({ review, onApprove, onDelete, onPhoto }: Props) {
  const { id, isPending, rating, words, customer, mobile, product, picture, photos, writtenAt } = review;
  const { running, start } = useNamedLock(`review ${id}`);
  const [doing, setDoing] = useState<'approve' | 'delete'>('approve');
  const about = joinWithDots(review.grade, review.orderId && `Order #${review.orderId}`);

  function work(what: 'approve' | 'delete'): void {
    setDoing(what);
    void start(() => (what === 'approve' ? onApprove(review) : onDelete(review)));
  }

  function ask(): void {
    haptics.light();
    showQuestionAlert(
      isPending ? 'Reject Review?' : 'Remove From Website?',
      `${rating}★ review by ${customer} on ${product} will be deleted permanently.`,
      [
        { text: 'Cancel', style: 'cancel' },
        { text: isPending ? 'Reject' : 'Remove', style: 'destructive', onPress: () => work('delete') },
      ],
    );
  }

  return (
    <View style={[panel, styles.card]}>
      <View style={styles.head}>
        <ProductPicture of={{ image_url: picture }} fallback="📦" size={44} />
        <TitleAndSubtitle title={product} sub={about || 'Website review'} strong cut />
        <Text style={[styles.status, { color: isPending ? colors.warningStrong : colors.goStrong }]}>
          {isPending ? 'Pending' : 'Approved'}
        </Text>
      </View>

      <View style={styles.line}>
        <Text aria-hidden style={styles.stars}>
          {[1, 2, 3, 4, 5].map((star) => (
            <Text key={star} style={star > rating && { color: colors.border }}>
              ★
            </Text>
          ))}
        </Text>
        <Text style={styles.rating}>{rating}/5</Text>
        {review.isVerified && <Text style={styles.verified}>Verified Buyer</Text>}
      </View>

      <Text style={words ? styles.words : styles.note}>{words || 'Rating only, no written review'}</Text>

      {photos.length > 0 && (
        <View style={styles.photos}>
          {photos.map((url, place) => (
            <Pressable
              // A customer can send the same picture twice, so the index is the key.
              // oxlint-disable-next-line react/no-array-index-key
              key={place}
              accessibilityRole="button"
              accessibilityLabel={`Photo ${place + 1} of ${customer}`}
              onPress={() => onPhoto(url)}
              style={styles.photo}
            >
              <Photo url={url} />
            </Pressable>
          ))}
        </View>
      )}

      <View style={[styles.line, styles.writer]}>
        <Text numberOfLines={1} style={styles.customer}>
          {customer}
        </Text>
        {!!mobile && (
          <SoftButton
            icon="phone"
            text={mobile}
            label={`Call ${customer}`}
            onPress={() => void openTelephone(mobile)}
          />
        )}
        <Text style={[styles.note, styles.when]}>{timeLabel(writtenAt)}</Text>
      </View>

      <SideBySide>
        {isPending && (
          <SoftButton
            icon="check"
            text="Approve"
            label={`Approve the review by ${customer}`}
            color={colors.white}
            background={colors.successStrong}
            busy={running && doing === 'approve'}
            disabled={running}
            onPress={() => {
              haptics.medium();
              work('approve');
            }}
          />
        )}
        <SoftButton
          icon={isPending ? 'x' : 'trash-2'}
          text={isPending ? 'Reject' : 'Remove From Website'}
          label={`${isPending ? 'Reject' : 'Remove'} the review by ${customer}`}
          color={isPending ? colors.danger : colors.textSecondary}
          background={isPending ? colors.dangerSoft : colors.surfaceMuted}
          busy={running && doing === 'delete'}
          disabled={running}
          onPress={ask}
        />
      </SideBySide>
    </View>
  );
}

const styles = StyleSheet.create({
  card: { gap: 10, marginTop: SECTION_Y, padding: 14 },
  head: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  note: { ...type.label, color: colors.textMuted },
  status: type.tag,
  line: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 8 },
  // The stars are characters, but as large as icons.
  stars: { fontSize: 19, lineHeight: 24, color: colors.amber },
  rating: { ...type.button, color: colors.text },
  verified: { ...type.tag, color: colors.successStrong },
  words: { ...type.text, lineHeight: 22, color: colors.text },
  photos: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  photo: {
    width: 64,
    height: 64,
    borderRadius: radius.field,
    overflow: 'hidden',
    backgroundColor: colors.surfaceMuted,
  },
  writer: { columnGap: 12, rowGap: 4 },
  customer: { maxWidth: '50%', ...type.name, color: colors.text },
  when: { marginLeft: 'auto' },
});
