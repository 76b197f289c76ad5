import { createContext, useContext } from 'react';
import type { TextInputInstance, ViewInstance } from 'react-native';
import type { ToastType } from '../../foundation/alerts/alertStore';
import type { MasterUnit, ProductCategory } from '../productRecords';
import type { Place } from './missing';
import type { PhotoStep } from './photos/usePhotoPicker';
import type { EditorState, ProductSession } from './productSession';

/** What every part of the editor works with. */
export type Editor = {
  session: ProductSession;
  /** Reads once more what the form is still missing. */
  reload: () => Promise<void>;
  state: EditorState;
  /** May change the barcode and see what goods cost. */
  isOwner: boolean;
  categories: ProductCategory[];
  units: MasterUnit[];
  showToast: (type: ToastType, message: string) => void;
  onCategoryCreated: (id: number, name: string) => void;
  photoFrom: (step: PhotoStep, grade?: string) => void;
  /** Nobody has turned to another tab yet. */
  isOpening: boolean;
  /** Scrolls on to a part that stands below the screen. */
  leadOn: (part: ViewInstance) => void;
  /** Takes note of a field that somebody may be led to. */
  fieldAt: (place: Place) => (field: TextInputInstance | null) => void;
};

export const EditorContext = createContext<Editor | null>(null);

export const useEditor = (): Editor => useContext(EditorContext)!;
