import type { PickedFile, PickedVideo } from './photos';

/** Opens the browser's file dialog, which on a phone can open the camera. */
function pickFiles(fromCamera: boolean, atMost = 1, accept = 'image/*'): Promise<File[]> {
  const box = document.createElement('input');
  box.type = 'file';
  box.accept = accept;
  box.multiple = atMost > 1;
  if (fromCamera) box.capture = 'environment';
  return new Promise((resolve) => {
    box.onchange = () => resolve([...(box.files ?? [])].slice(0, atMost));
    box.oncancel = () => resolve([]);
    box.click();
  });
}

async function pick(fromCamera: boolean, quality: number): Promise<string | null> {
  const [file] = await pickFiles(fromCamera);
  if (!file) return null;
  const picture = await createImageBitmap(file);
  const canvas = document.createElement('canvas');
  canvas.width = picture.width;
  canvas.height = picture.height;
  canvas.getContext('2d')?.drawImage(picture, 0, 0);
  return canvas.toDataURL('image/jpeg', quality);
}

const fileOf = (file: File): PickedVideo => ({
  uri: URL.createObjectURL(file),
  name: file.name,
  type: file.type,
  size: file.size,
});

export const photos = {
  requestPermission: async (): Promise<boolean> => true,
  take: (quality: number): Promise<string | null> => pick(true, quality),
  choose: (quality: number): Promise<string | null> => pick(false, quality),
  takeFile: async (_quality: number): Promise<PickedFile | null> =>
    (await pickFiles(true)).map(fileOf)[0] ?? null,
  chooseFiles: async (_quality: number, atMost: number): Promise<PickedFile[]> =>
    (await pickFiles(false, atMost)).map(fileOf),
  choosePhotoOrVideo: async (_quality: number): Promise<PickedFile | null> =>
    (await pickFiles(false, 1, 'image/*,video/*')).map(fileOf)[0] ?? null,
  chooseVideo: async (_atMostSeconds: number): Promise<PickedVideo | null> =>
    (await pickFiles(false, 1, 'video/*')).map(fileOf)[0] ?? null,
  findPhotoTakenSince: async (): Promise<PickedFile | null> => null,
  read: async ({ uri, type }: PickedFile): Promise<string> => {
    const bytes = new Uint8Array(await (await fetch(uri)).arrayBuffer());
    return `data:${type};base64,${btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))}`;
  },
};
