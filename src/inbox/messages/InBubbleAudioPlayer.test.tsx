import { act, render, screen } from '@testing-library/react-native';
import { press } from '../../../tests/fingers';
import { mockAudio, QuietAudio } from '../../../tests/mockAudio';
import { InBubbleAudioPlayer } from './InBubbleAudioPlayer';

mockAudio();

const shows = (...texts: string[]) => texts.forEach((text) => expect(screen.getByText(text)).toBeVisible());

test('a voice note loads and plays on the first tap, and its position and speed can be changed', async () => {
  await render(<InBubbleAudioPlayer audioUrl="https://shop.in/a.ogg" />);
  shows('Voice Note', '1x');
  expect(QuietAudio.all).toHaveLength(0);

  await press('Play voice note');
  const [note] = QuietAudio.all as [QuietAudio];
  expect(note).toMatchObject({ src: 'https://shop.in/a.ogg', paused: false });
  shows('0:00 / 0:01');

  await act(() => note.arrive(40));
  shows('0:00 / 0:40');
  await press('Pause voice note');
  await press('Go to part 13 of 24');
  shows('0:20 / 0:40');
  expect(note.paused).toBe(true);

  await press('Play voice note');
  expect(note.paused).toBe(false);
  await press('Speed 1x');
  await press('Speed 1.5x');
  expect(note.playbackRate).toBe(2);
  await press('Speed 2x');
  expect(note.playbackRate).toBe(1);

  await act(() => note.reach(40));
  shows('0:40 / 0:40');
  await press('Play voice note');
  expect(note).toMatchObject({ paused: false, currentTime: 0 });

  // After its upload the note has a new URL, which is only loaded when the user plays it again.
  await screen.rerender(<InBubbleAudioPlayer audioUrl="https://shop.in/b.ogg" />);
  shows('Voice Note');
  expect([note.paused, QuietAudio.all.length]).toEqual([true, 1]);
  await press('Play voice note');
  await screen.unmount();
  expect(QuietAudio.all.map(({ paused }) => paused)).toEqual([true, true]);
});

test('a voice note without a URL shows its known length and ignores taps', async () => {
  await render(<InBubbleAudioPlayer audioUrl="" durationSeconds={95} />);
  shows('1:35');
  await press('Play voice note');
  await press('Go to part 2 of 24');
});
