import { View, type ViewInstance, type ViewProps } from 'react-native';

export type MeasuredProps = Pick<ViewProps, 'style' | 'children'> & {
  ref?: (view: ViewInstance | null) => void;
  onHeight?: (height: number) => void;
};

/** Says how high it stands, also when what it holds grows or shrinks by itself. */
export const Measured = ({ onHeight, ...view }: MeasuredProps) => (
  <View {...view} onLayout={onHeight && (({ nativeEvent }) => onHeight(nativeEvent.layout.height))} />
);
