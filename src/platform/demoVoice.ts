const RATE = 8000;

/** Makes a soft hum as a WAV file, for browsers and tests, which have no microphone. */
export function demoVoice(seconds: number): string {
  const length = Math.max(1, Math.round(seconds * RATE));
  const head = new DataView(new ArrayBuffer(44));
  const write = (at: number, text: string): void => {
    for (let i = 0; i < text.length; i++) head.setUint8(at + i, text.charCodeAt(i));
  };
  write(0, 'RIFF');
  head.setUint32(4, 36 + length, true);
  write(8, 'WAVEfmt ');
  head.setUint32(16, 16, true);
  // Uncompressed, with one channel and one byte for each sample.
  head.setUint16(20, 1, true);
  head.setUint16(22, 1, true);
  head.setUint32(24, RATE, true);
  head.setUint32(28, RATE, true);
  head.setUint16(32, 1, true);
  head.setUint16(34, 8, true);
  write(36, 'data');
  head.setUint32(40, length, true);
  let bytes = String.fromCharCode(...new Uint8Array(head.buffer));
  for (let i = 0; i < length; i++) bytes += String.fromCharCode(128 + Math.round(20 * Math.sin(i / 6)));
  return `data:audio/wav;base64,${btoa(bytes)}`;
}
