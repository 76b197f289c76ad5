import { useEffect, useEffectEvent, useRef, useState } from 'react';
import { showErrorAlert, showInAppToast, showWarningAlert } from '../../foundation/alerts/alertStore';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import { haptics } from '../../platform/haptics';
import { recorder, type Recording } from '../../platform/recorder';
import { clock } from '../../platform/clock';

/** A recorded file, ready to be sent. */
export type VoiceFile = { uri: string; name: string; type: string };

const tellNotRecorded = (error: unknown, words: string): void =>
  showErrorAlert('Recording Failed', (error as Error | null)?.message || words);

/** Holds the current recording. `take` also removes it, so that two taps never end it twice. */
function recordingHolder() {
  let held: Recording | undefined;
  return {
    put(recording: Recording): void {
      held = recording;
    },
    take(): Recording | undefined {
      const taken = held;
      held = undefined;
      return taken;
    },
  };
}

type Deliver = ((file: VoiceFile) => void) | undefined;

async function finish(recording: Recording, deliver: Deliver): Promise<void> {
  const uri = await recording.end();
  if (uri) deliver?.({ uri, name: `voice_${clock.now()}.mp4`, type: 'audio/mp4' });
  else tellNotRecorded(null, 'Nothing was recorded. Please try again.');
}

/** Records voice notes. One that is still running when the composer unmounts is discarded, and the user is told. */
export function useVoiceNote() {
  const [isRecording, setIsRecording] = useState(false);
  const [current] = useState(recordingHolder);
  const isStarting = useRef(false);
  const recordings = useLatestOnlyGuard();

  const discard = useEffectEvent(() => {
    const recording = current.take();
    if (!recording) return;
    recording.drop();
    showInAppToast('info', 'The voice note was not sent.');
  });
  useEffect(() => () => discard(), []);

  async function record(isHere: () => boolean): Promise<void> {
    if (!(await recorder.requestPermission())) {
      showWarningAlert(
        'Microphone Permission Required',
        'Please allow microphone access in settings to send WhatsApp voice notes.',
      );
      return;
    }
    if (!isHere()) return;
    const recording = await recorder.start();
    if (!isHere()) return recording.drop();
    current.put(recording);
    haptics.medium();
    setIsRecording(true);
  }

  async function start(): Promise<void> {
    if (isStarting.current) return;
    isStarting.current = true;
    await record(recordings.startRequest())
      .catch((error: unknown) => {
        console.warn('[WhatsAppBottomBar] Start recording error:', error);
        tellNotRecorded(error, 'Could not start audio recording.');
      })
      .finally(() => {
        isStarting.current = false;
      });
  }

  function cancel(): void {
    haptics.warning();
    current.take()?.drop();
    setIsRecording(false);
  }

  /** `deliver` sends the recording to the chat it was made in, even if another one has been opened by then. */
  async function send(deliver: Deliver): Promise<void> {
    const recording = current.take();
    if (!recording) return;
    haptics.light();
    setIsRecording(false);
    try {
      await finish(recording, deliver);
    } catch (error) {
      console.warn('[WhatsAppBottomBar] Stop & send recording error:', error);
      tellNotRecorded(error, 'The voice note could not be saved.');
    }
  }

  return { isRecording, start, cancel, send };
}
