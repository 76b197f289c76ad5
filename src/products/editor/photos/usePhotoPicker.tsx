import { useState } from 'react';
import type { ToastType } from '../../../foundation/alerts/alertStore';
import type { FeatherName } from '../../../foundation/kit/Icon';
import { isVideoUrl } from '../../../foundation/links/mediaUrl';
import { reasonOf } from '../../../foundation/requests/failures';
import { haptics } from '../../../platform/haptics';
import { type PickedFile, photos } from '../../../platform/photos';
import { ChoiceSheet } from '../ChoiceSheet';
import type { ProductSession } from '../productSession';
import { InAppProductCameraModal } from './InAppProductCameraModal';
import { MediaSheet } from './MediaSheet';
import { withPhoto } from './photos';
import { clock } from '../../../platform/clock';

/** Asks where a photo comes from, or goes there at once. */
export type PhotoStep = 'source' | 'camera' | 'phone' | 'library';

const AT_ONCE = 20;

const SOURCES: { value: PhotoStep; label: string; hint: string; icon: FeatherName }[] = [
  {
    value: 'camera',
    label: 'Take Photo with Camera',
    hint: 'Capture high-quality product photo',
    icon: 'camera',
  },
  {
    value: 'phone',
    label: 'Choose from Device Gallery / Files',
    hint: 'Select multiple photos or files',
    icon: 'image',
  },
  {
    value: 'library',
    label: 'Store Media Library',
    hint: 'Choose from uploaded product photos',
    icon: 'grid',
  },
];

/** Pictures for the product, or for the grade that asked for one. */
export function usePhotoPicker(
  session: ProductSession,
  showToast: (type: ToastType, message: string) => void,
) {
  const [asked, setAsked] = useState<{ step: PhotoStep; grade: string } | null>(null);
  const grade = asked?.grade ?? '';
  const close = (): void => setAsked(null);

  async function add(files: PickedFile[], of: string): Promise<void> {
    const count = files.length;
    showToast(
      'info',
      count > 1
        ? `Compressing & uploading ${count} photos...`
        : 'Photo applied! Enhancing & syncing in background...',
    );
    const accepted = await session.addPhotos(files, of);
    // Saved or given up meanwhile, the form has no use for them.
    if (session.isOver()) return;
    const left = count - accepted;
    const added = count > 1 && accepted ? `Added ${accepted} WebP photos to gallery!` : '';
    const missing = left > 1 ? `${left} photos not uploaded. Tap them` : '1 photo not uploaded. Tap it';
    if (left) showToast('error', `${added} ${missing} to try again.`.trim());
    else showToast('success', added || 'Photo enhanced & saved as WebP!');
  }

  async function addChosen(of: string): Promise<void> {
    const files = await photos.chooseFiles(0.85, AT_ONCE);
    // Only a single one can be the grade's.
    if (files.length) await add(files, files.length > 1 ? '' : of);
  }

  async function choose(of: string): Promise<void> {
    try {
      await addChosen(of);
    } catch (error) {
      showToast('error', reasonOf(error, 'Could not open photo library.'));
    }
  }

  function from(step: PhotoStep, of = ''): void {
    if (step === 'source' || step === 'library') haptics.light();
    else haptics.medium();
    setAsked(step === 'phone' ? null : { step, grade: of });
    if (step === 'phone') void choose(of);
  }

  const picker = (
    <>
      <ChoiceSheet
        visible={asked?.step === 'source'}
        title="Add Product Photo"
        subtitle="Choose photo source for this product"
        groups={[{ choices: SOURCES }]}
        onPick={(step) => from(step, grade)}
        onClose={close}
      />
      <InAppProductCameraModal
        visible={asked?.step === 'camera'}
        title={grade ? 'Grade Photo' : 'Product Photo'}
        onCaptured={(uri) => {
          close();
          void add([{ uri, name: `product_${clock.now()}.jpg`, type: 'image/jpeg' }], grade);
        }}
        onClose={close}
      />
      <MediaSheet
        visible={asked?.step === 'library'}
        onPick={(url) => {
          const isVideo = isVideoUrl(url);
          if (isVideo && grade)
            return showToast('error', 'Yahan photo chuniye. Video sirf gallery mein jaata hai.');
          session.alter((form) => withPhoto(form, url, grade));
          close();
          showToast('info', isVideo ? 'Video gallery mein jud gaya.' : 'Photo selected from library.');
        }}
        onClose={close}
      />
    </>
  );
  return { from, picker };
}
