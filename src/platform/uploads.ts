import * as Files from 'expo-file-system/legacy';
import { throwFileMissing } from './throwFileMissing';

/** A file on the phone, with the name and type that are sent with it. */
export type Upload = { uri: string; name: string; type: string };

let count = 0;

export const uploads = {
  /**
   * Uploads a file in the form field "file", after the other fields. It is read directly from storage, because a
   * video would not fit into memory. Returns null when there was no response.
   */
  async send(
    url: string,
    { uri, name, type }: Upload,
    headers: Record<string, string>,
    fields: Record<string, string> = {},
  ): Promise<{ status: number; text: string } | null> {
    // The form is sent with the file's name on the phone, so make a copy that has the right name.
    const folder = `${Files.cacheDirectory}uploads/${Date.now()}-${++count}/`;
    await Files.makeDirectoryAsync(folder, { intermediates: true });
    try {
      await Files.copyAsync({ from: uri, to: folder + name }).catch(throwFileMissing);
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
