type Props = {
  visible: boolean;
  /** Empty for all open batches. */
  planNo: string;
  onClose: () => void;
};

/** Sends what the factory lacks for its batches from the shop. */
export const SendMaterialSheet: (props: Props) => null = () => null;
