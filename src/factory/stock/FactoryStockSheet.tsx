type Props = {
  visible: boolean;
  /** Whether the person may send material. */
  canMove: boolean;
  onClose: () => void;
  /** Opens the count in place of this sheet. */
  onTally?: () => void;
  onMoved?: () => void;
};

/** What the shop and the factory hold of everything, side by side, and how it moves between them. */
export const FactoryStockSheet: (props: Props) => null = () => null;
