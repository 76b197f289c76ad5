import { act, fireEvent, render, screen, waitFor } from '@testing-library/react-native';
import { setCameraPermission } from '../../../platform/Camera.web';
import { InAppProductCameraModal } from './InAppProductCameraModal';

const onCaptured = jest.fn();
const onClose = jest.fn();
const modal = (visible = true) => (
  <InAppProductCameraModal visible={visible} onCaptured={onCaptured} onClose={onClose} />
);

test('asks for the camera, takes one picture for two quick taps and remembers the torch', async () => {
  await act(() => setCameraPermission(false));
  const { rerender } = await render(modal());
  await fireEvent.press(screen.getByRole('button', { name: 'Allow Camera' }));
  expect(screen.getByRole('header', { name: 'Product Photo' })).toBeVisible();

  const shutter = screen.getByRole('button', { name: 'Take photo' });
  await act(async () => {
    shutter.props.onClick();
    shutter.props.onClick();
  });
  await waitFor(() => expect(onCaptured).toHaveBeenCalled());
  expect(onCaptured).toHaveBeenCalledTimes(1);
  expect(onClose).not.toHaveBeenCalled();

  await fireEvent.press(screen.getByRole('switch', { name: 'Torch' }));
  await rerender(modal(false));
  await rerender(modal());
  expect(screen.getByRole('switch', { name: 'Torch' })).toBeChecked();
});
