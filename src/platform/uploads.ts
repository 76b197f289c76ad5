import * as Files from 'expo-file-system/legacy';
import { fileIsGone } from './fileIsGone';

/** A file of the phone, and the plain name and the type that it is sent under. */
export type Upload = { uri: string; name: string; type: string };

let count = 0;

export const uploads = {
  /**
   * Sends a file as the part "file" of a form, behind its fields, straight from the phone's storage: a video would not fit
   * into memory. Answers what came back, or null when nothing did.
   */
  async send(
    url: string,
    { uri, name, type }: Upload,
    headers: Record<string, string>,
    fields: Record<string, string> = {},
  ): Promise<{ status: number; text: string } | null> {
    // A form names a file as it is called on the phone.
    const folder = `${Files.cacheDirectory}uploads/${Date.now()}-${++count}/`;
    await Files.makeDirectoryAsync(folder, { intermediates: true });
    try {
      await Files.copyAsync({ from: uri, to: folder + name }).catch(fileIsGone);
      const request = Files.uploadAsync(url, folder + name, {
        headers,
        uploadType: Files.FileSystemUploadType.MULTIPART,
        fieldName: 'file',
        mimeType: type,
        parameters: fields,
      });
      const answer = await request.catch(() => null);
      return answer && { status: answer.status, text: answer.body };
    } finally {
      Files.deleteAsync(folder, { idempotent: true }).catch(() => {});
    }
  },
};
