import { createContext, useContext } from 'react';
import type { TextInputInstance, ViewInstance } from 'react-native';
import type { ToastType } from '../../foundation/alerts/alertStore';
import type { MasterUnit, ProductCategory } from '../productRecords';
import type { EditorField } from './productFormFault';
import type { PhotoStep } from './photos/usePhotoPicker';
import type { EditorState, ProductSession } from './productSession';

/** Shared with all parts of the product editor. */
export type ProductEditor = {
  session: ProductSession;
  /** Loads the rest of the product again after a failure. */
  reload: () => Promise<void>;
  state: EditorState;
  /** Whether the barcode may be changed and costs are shown. */
  isOwner: boolean;
  categories: ProductCategory[];
  units: MasterUnit[];
  showToast: (type: ToastType, message: string) => void;
  onCategoryCreated: (id: number, name: string) => void;
  openPhotoPicker: (step: PhotoStep, grade?: string) => void;
  /** True until another tab is chosen for the first time. */
  isOpening: boolean;
  /** Scrolls to a part of the page that is below the visible area. */
  scrollToPart: (part: ViewInstance) => void;
  /** Returns a ref that registers a field, so that it can get the focus later. */
  registerField: (place: EditorField) => (field: TextInputInstance | null) => void;
};

export const EditorContext = createContext<ProductEditor | null>(null);

export const useProductEditor = (): ProductEditor => useContext(EditorContext)!;
