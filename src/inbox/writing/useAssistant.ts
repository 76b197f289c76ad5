import { useState } from 'react';
import { useLatestOnlyGuard } from '../../foundation/data/latestOnlyGuard';
import type { Chat } from '../chatRecords';
import { type AiAssistResult, fetchWhatsAppAiAssist } from '../inboxClient';

/** The AI assistant's analysis of a chat, made anew each time `ask` is called. */
export function useAssistant({ wa_id, account_id }: Chat) {
  const [data, setData] = useState<AiAssistResult | null>(null);
  const [loading, setLoading] = useState(false);
  const readings = useLatestOnlyGuard();

  async function ask(): Promise<void> {
    const isNewest = readings.startRequest();
    setLoading(true);
    const result = await fetchWhatsAppAiAssist(wa_id, account_id || 1);
    if (!isNewest()) return;
    setData(result);
    setLoading(false);
  }
  return { data, loading, ask };
}
