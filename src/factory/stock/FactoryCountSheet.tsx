type Props = { visible: boolean; onClose: () => void; onSaved: () => void };

/** Sets the factory's stock to what somebody counted there. */
export const FactoryCountSheet: (props: Props) => null = () => null;
