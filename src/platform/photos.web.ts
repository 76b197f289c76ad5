/** A file box, which on a phone's browser can open the camera. */
function pickFile(fromCamera: boolean): Promise<File | null> {
  const box = document.createElement('input');
  box.type = 'file';
  box.accept = 'image/*';
  if (fromCamera) box.capture = 'environment';
  return new Promise((resolve) => {
    box.onchange = () => resolve(box.files?.[0] ?? null);
    box.oncancel = () => resolve(null);
    box.click();
  });
}

async function pick(fromCamera: boolean, quality: number): Promise<string | null> {
  const file = await pickFile(fromCamera);
  if (!file) return null;
  const picture = await createImageBitmap(file);
  const canvas = document.createElement('canvas');
  canvas.width = picture.width;
  canvas.height = picture.height;
  canvas.getContext('2d')?.drawImage(picture, 0, 0);
  return canvas.toDataURL('image/jpeg', quality);
}

export const photos = {
  mayTake: async (): Promise<boolean> => true,
  take: (quality: number): Promise<string | null> => pick(true, quality),
  choose: (quality: number): Promise<string | null> => pick(false, quality),
};
