import { useState } from 'react';
import type { ToastType } from '../../../foundation/alerts/alertStore';
import type { FeatherName } from '../../../foundation/kit/Icon';
import { isVideoUrl } from '../../../foundation/links/mediaUrl';
import { describeError } from '../../../foundation/requests/failures';
import { haptics } from '../../../platform/haptics';
import { photos, type PickedFile } from '../../../platform/photos';
import { ChoiceSheet } from '../ChoiceSheet';
import type { ProductSession } from '../productSession';
import { InAppProductCameraModal } from './InAppProductCameraModal';
import { MediaSheet } from './MediaSheet';
import { withPhoto } from './formPhotos';
import { clock } from '../../../platform/clock';

/** `source` asks where the photo comes from. The others open that source at once. */
export type PhotoStep = 'source' | 'camera' | 'phone' | 'library';

const MAX_PER_CHOICE = 20;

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

/**
 * Lets the user add photos to a product, or to the grade that is passed to `openPhotoPicker`. The page has to render
 * `picker`.
 */
export function usePhotoPicker(
  session: ProductSession,
  showToast: (type: ToastType, message: string) => void,
) {
  const [openStep, setOpenStep] = useState<{ step: PhotoStep; grade: string } | null>(null);
  const grade = openStep?.grade ?? '';
  const close = (): void => setOpenStep(null);

  async function add(files: PickedFile[], gradeKey: string): Promise<void> {
    const count = files.length;
    showToast(
      'info',
      count > 1
        ? `Compressing & uploading ${count} photos...`
        : 'Photo applied! Enhancing & syncing in background...',
    );
    const accepted = await session.addPhotos(files, gradeKey);
    // Say nothing when the form was saved or dropped meanwhile.
    if (session.isOver()) return;
    const left = count - accepted;
    const added = count > 1 && accepted ? `Added ${accepted} WebP photos to gallery!` : '';
    const missing = left > 1 ? `${left} photos not uploaded. Tap them` : '1 photo not uploaded. Tap it';
    if (left) showToast('error', `${added} ${missing} to try again.`.trim());
    else showToast('success', added || 'Photo enhanced & saved as WebP!');
  }

  async function addChosen(gradeKey: string): Promise<void> {
    const files = await photos.chooseFiles(0.85, MAX_PER_CHOICE);
    // A grade has a single photo, so several photos go to the product.
    if (files.length) await add(files, files.length > 1 ? '' : gradeKey);
  }

  async function choose(gradeKey: string): Promise<void> {
    try {
      await addChosen(gradeKey);
    } catch (error) {
      showToast('error', describeError(error, 'Could not open photo library.'));
    }
  }

  function openPhotoPicker(step: PhotoStep, gradeKey = ''): void {
    if (step === 'source' || step === 'library') haptics.light();
    else haptics.medium();
    setOpenStep(step === 'phone' ? null : { step, grade: gradeKey });
    if (step === 'phone') void choose(gradeKey);
  }

  const picker = (
    <>
      <ChoiceSheet
        visible={openStep?.step === 'source'}
        title="Add Product Photo"
        subtitle="Choose photo source for this product"
        groups={[{ choices: SOURCES }]}
        onPick={(step) => openPhotoPicker(step, grade)}
        onClose={close}
      />
      <InAppProductCameraModal
        visible={openStep?.step === 'camera'}
        title={grade ? 'Grade Photo' : 'Product Photo'}
        onCaptured={(uri) => {
          close();
          void add([{ uri, name: `product_${clock.now()}.jpg`, type: 'image/jpeg' }], grade);
        }}
        onClose={close}
      />
      <MediaSheet
        visible={openStep?.step === 'library'}
        onPick={(url) => {
          const isVideo = isVideoUrl(url);
          if (isVideo && grade)
            return showToast('error', 'Yahan photo chuniye. Video sirf gallery mein jaata hai.');
          session.updateForm((form) => withPhoto(form, url, grade));
          close();
          showToast('info', isVideo ? 'Video gallery mein jud gaya.' : 'Photo selected from library.');
        }}
        onClose={close}
      />
    </>
  );
  return { openPhotoPicker, picker };
}
