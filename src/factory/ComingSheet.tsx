import { BottomSheet } from '../foundation/kit/BottomSheet';
import { EmptyState } from '../foundation/kit/EmptyState';
import { SheetHeader } from '../foundation/kit/SheetHeader';

/** Stands in for the factory's sheets that are not in this version of the app yet. */
export const ComingSheet = ({ title, onClose }: { title: string; onClose: () => void }) => (
  <BottomSheet visible onClose={onClose}>
    <SheetHeader title={title} onClose={onClose} />
    <EmptyState icon="tool" text="This page comes with its area." />
  </BottomSheet>
);
