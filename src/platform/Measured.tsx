import { View, type ViewInstance, type ViewProps } from 'react-native';

export type MeasuredProps = Pick<ViewProps, 'style' | 'children'> & {
  ref?: (view: ViewInstance | null) => void;
  onHeight?: (height: number) => void;
};

/** A view that reports its height, also whenever its content grows or shrinks. */
export const Measured = ({ onHeight, ...view }: MeasuredProps) => (
  <View {...view} onLayout={onHeight && (({ nativeEvent }) => onHeight(nativeEvent.layout.height))} />
);
