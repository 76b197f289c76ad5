import { useState } from 'react';
import { showErrorAlert, showQuestionAlert, type ToastType } from '../../foundation/alerts/alertStore';
import { Modal } from '../../foundation/kit/Modal';
import { haptics } from '../../platform/haptics';
import type { MasterUnit, ProductCategory, ProductRecord } from '../productRecords';
import { EditorPage } from './EditorPage';
import { usePageData } from '../../foundation/data/usePageData';
import { fetchUnits } from '../productsClient';
import { isFormUnchanged } from './productForm';
import { createProductSession, type ProductSession, type SavedProduct } from './productSession';

/** A request to open the editor. Each has a new key, so that the same product can be opened again. */
export type ProductEditorRequest = {
  key: number;
  /** Missing for a new product. */
  prod?: ProductRecord | null;
  /** The initial category of a new product. */
  defaultCatId?: number;
};

type Props = {
  request: ProductEditorRequest | null;
  categories: ProductCategory[];
  showToast: (type: ToastType, message: string) => void;
  /** Called after each save, including those that are queued. */
  onSaved: () => void;
  onCategoryCreated: (id: number, name: string) => void;
};

const NO_UNITS: MasterUnit[] = [];

/** The open form, and a message about the product that was saved before it. */
type Opened = { session: ProductSession; note: string };

function savedToast({ queued, form }: SavedProduct): [ToastType, string] {
  if (queued) return ['info', 'No internet — saved on the phone, will sync when back.'];
  return ['success', form.id ? 'Product updated successfully!' : 'New product created successfully!'];
}

/** Adds or changes a product. The page keeps this modal mounted and opens it with a new request. */
export function ProductEditorModal({ request, categories, showToast, onSaved, onCategoryCreated }: Props) {
  const [opened, setOpened] = useState<Opened | null>(null);
  const units = usePageData({ active: !!opened, read: fetchUnits, fallbackError: '' }).data ?? NO_UNITS;

  const open = (prod: ProductRecord | null, categoryId?: number, note = ''): Opened => ({
    session: createProductSession({ prod, categories, categoryId }),
    note,
  });
  const [handledRequest, setHandledRequest] = useState<ProductEditorRequest | null>(null);
  if (request !== handledRequest) {
    setHandledRequest(request);
    if (request) setOpened(open(request.prod ?? null, request.defaultCatId));
  }

  /** Replaces the open form, unless another one has been opened meanwhile. */
  const replace = (session: ProductSession, next: Opened | null): void =>
    setOpened((now) => (now?.session === session ? next : now));

  function askToClose({ session, session: { store } }: Opened): void {
    const { form, before, step } = store.getState();
    const close = (): void => replace(session, null);
    // A running save goes on without its form, and keeps the entries until it is done.
    if (step) return close();
    const drop = (): void => {
      void session.forget();
      close();
    };
    if (isFormUnchanged(form, before)) return drop();
    showQuestionAlert('Close without saving?', 'What you typed will be lost.', [
      { text: 'Go On Editing', style: 'cancel' },
      { text: 'Drop Changes', style: 'destructive', onPress: drop },
    ]);
  }

  function handleSaved(session: ProductSession, done: SavedProduct, andNew: boolean): void {
    const { form, queued, skippedPhotoCount } = done;
    onSaved();
    if (skippedPhotoCount)
      showErrorAlert(
        'Photos not uploaded',
        `${skippedPhotoCount} ${skippedPhotoCount > 1 ? 'photos' : 'photo'} of ${form.name.trim()} not uploaded — add again when online.`,
      );
    if (!andNew) {
      replace(session, null);
      return showToast(...savedToast(done));
    }
    haptics.success();
    const how = queued ? 'saved on phone (offline)' : 'saved';
    replace(session, open(null, form.categoryId, `"${form.name.trim()}" ${how} — add the next one`));
  }

  return (
    <Modal
      visible={!!opened}
      animationType="slide"
      onRequestClose={() => void (opened && askToClose(opened))}
    >
      {opened && (
        <EditorPage
          key={opened.session.id}
          {...opened}
          categories={categories}
          units={units}
          showToast={showToast}
          onCategoryCreated={onCategoryCreated}
          onSaved={(done, andNew) => handleSaved(opened.session, done, andNew)}
          onClose={() => askToClose(opened)}
        />
      )}
    </Modal>
  );
}
