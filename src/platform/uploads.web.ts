import { throwFileMissing } from './throwFileMissing';
import type { Upload } from './uploads';

export const uploads = {
  async send(
    url: string,
    { uri, name, type }: Upload,
    headers: Record<string, string>,
    fields: Record<string, string> = {},
  ): Promise<{ status: number; text: string } | null> {
    const content = await fetch(uri).then((file) => file.blob(), throwFileMissing);
    const form = new FormData();
    for (const [field, value] of Object.entries(fields)) form.append(field, value);
    form.append('file', new File([content], name, { type }));
    return fetch(url, { method: 'POST', headers, body: form })
      .then(async (answer) => ({ status: answer.status, text: await answer.text() }))
      .catch(() => null);
  },
};
