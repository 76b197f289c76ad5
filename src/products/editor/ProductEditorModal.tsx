import { Modal } from '../../foundation/kit/Modal';
import type { ToastType } from '../../foundation/alerts/alertStore';
import type { ProductCategory, ProductRecord } from '../productRecords';

/** Opens the editor. Each has a key of its own: the same product may be opened again. */
export type ProductEditorRequest = {
  key: number;
  /** None for a new one. */
  prod?: ProductRecord | null;
  /** Where a new one belongs at first. */
  defaultCatId?: number;
};

type Props = {
  request: ProductEditorRequest | null;
  categories: ProductCategory[];
  showToast: (type: ToastType, message: string) => void;
  /** After each save, also one that waits on the phone. */
  onSaved: () => void;
  onCategoryCreated: (id: number, name: string) => void;
};

/** Adds a product to the book or changes one. The page keeps it mounted and opens it with a new request. */
export const ProductEditorModal = ({ request }: Props) => <Modal visible={false} key={request?.key} />;
