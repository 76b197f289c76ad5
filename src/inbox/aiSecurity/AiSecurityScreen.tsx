import { type ReactElement, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { EmptyState } from '../../foundation/kit/EmptyState';
import { ROSE } from '../../foundation/kit/kitColors';
import { KpiStrip } from '../../foundation/kit/KpiStrip';
import { MoneyHeader } from '../../foundation/kit/MoneyHeader';
import { PageList, panelItems } from '../../foundation/kit/PageList';
import { Pill } from '../../foundation/kit/Pill';
import { SoftButton } from '../../foundation/kit/SoftButton';
import { Text } from '../../foundation/kit/Text';
import { TitleAndSubtitle } from '../../foundation/kit/TitleAndSubtitle';
import { describeError } from '../../foundation/requests/failures';
import { joinWithDots } from '../../foundation/texts/text';
import { fmtDT } from '../../foundation/texts/time';
import { colors, type } from '../../foundation/look/tokens';
import { useNamedLock } from '../../foundation/turns/useNamedLock';
import { usePageData } from '../../foundation/data/usePageData';
import {
  type AiChannel,
  type AiMode,
  type AiSecurityStatus,
  fetchAiSecurity,
  setAiChannelMode,
  unblockAiChat,
} from './aiSecurityClient';
import { lookupTable } from '../../foundation/texts/lookupTable';

type Props = { active: boolean; onBack: () => void };

const CHANNELS: { key: AiChannel; name: string; tools: string }[] = [
  { key: 'website', name: 'Website Chat', tools: 'Quick tool answers only' },
  { key: 'whatsapp', name: 'WhatsApp AI', tools: 'No AI replies — staff answer' },
  { key: 'instagram', name: 'Instagram AI', tools: 'No AI replies — staff answer' },
];

const MODES: { key: AiMode; text: string }[] = [
  { key: 'on', text: 'On' },
  { key: 'tools', text: 'Tools Only' },
  { key: 'off', text: 'Off' },
];

const EVENT_KINDS: Record<string, { label: string; color: string }> = lookupTable({
  injection: { label: 'Attack Attempt', color: ROSE },
  canary: { label: 'Instructions Leak Stopped', color: ROSE },
  leak_blocked: { label: 'Reply Cleaned', color: colors.warning },
  fishing: { label: 'Fishing For Orders', color: ROSE },
  blocked: { label: 'Chat Paused 24 h', color: ROSE },
  guard_error: { label: 'Guard Model Down', color: colors.textMuted },
  forget_me: { label: 'Customer Deleted Memory', color: colors.textSecondary },
  memory_view: { label: 'Memory Opened By Staff', color: colors.primary },
});

const MAX_EVENTS = 40;

/** Lets the owner see how the AI assistant behaves with customers, and switch it off. */
export function AiSecurityScreen({ active, onBack }: Props) {
  const page = usePageData({ active, read: fetchAiSecurity, fallbackError: 'Could not load' });
  const { running, start } = useNamedLock('change of the AI’s rights');
  const [problem, setProblem] = useState('');

  const change = (request: () => Promise<void>, fallbackMessage: string): void =>
    void start(async () => {
      setProblem('');
      try {
        await request();
        await page.reload();
      } catch (error) {
        setProblem(describeError(error, fallbackMessage));
      }
    });

  const items = ({ modes, blocked, events, searchMisses }: AiSecurityStatus): ReactElement[] => [
    ...panelItems(
      CHANNELS.map(({ key, ...channel }) => (
        <ChannelSwitch
          key={key}
          {...channel}
          mode={modes[key] || 'on'}
          disabled={running}
          onChange={(mode) => change(() => setAiChannelMode(key, mode), 'Could not change')}
        />
      )),
      'Kill Switch',
    ),
    ...panelItems(
      rowsOrNone(
        blocked.map(({ session_id, customer_name, until }) => (
          <View key={session_id} style={styles.row}>
            <TitleAndSubtitle
              title={customer_name || 'Website Visitor'}
              sub={until && `until ${fmtDT(until)}`}
            />
            <SoftButton
              icon="unlock"
              text="Unblock"
              label={`Unblock ${customer_name || 'Website Visitor'}`}
              disabled={running}
              onPress={() => change(() => unblockAiChat(session_id), 'Could not unblock')}
            />
          </View>
        )),
      ),
      'Paused Chats',
    ),
    ...panelItems(
      events.length
        ? events.slice(0, MAX_EVENTS).map((event) => <EventRow key={event.id} {...event} />)
        : [<EmptyState key="none" icon="shield" text="Nothing yet — no attack has reached the AI." />],
      'Security Events',
    ),
    ...panelItems(
      rowsOrNone(
        searchMisses.map(({ query, times }) => (
          <View key={query} style={styles.row}>
            <Text style={[styles.fill, styles.name]}>{query}</Text>
            <Text style={styles.times}>{times}×</Text>
          </View>
        )),
      ),
      'Searched, Not Found (30 Days)',
    ),
  ];

  const { data } = page;
  return (
    <View style={styles.page}>
      <MoneyHeader title="AI Security" subtitle="Kill switch, attacks, paused chats" onBack={onBack} />
      <PageList
        {...page.listProps}
        problem={problem || page.error}
        head={data && <KpiStrip items={figuresOf(data)} />}
        items={data && items(data)}
        onRefresh={() => {
          setProblem('');
          page.refresh();
        }}
      />
    </View>
  );
}

const figuresOf = ({ today, blocked }: AiSecurityStatus) => [
  { label: 'AI Replies Today', value: String(today.replies) },
  { label: 'Attacks Today', value: String(today.attacks), tone: today.attacks ? ROSE : undefined },
  { label: 'Chats Paused', value: String(blocked.length) },
];

const rowsOrNone = (rows: ReactElement[]): ReactElement[] =>
  rows.length
    ? rows
    : [
        <Text key="none" style={[styles.row, styles.detail]}>
          None
        </Text>,
      ];

type SwitchProps = {
  name: string;
  tools: string;
  mode: string;
  disabled: boolean;
  onChange: (mode: AiMode) => void;
};

function ChannelSwitch({ name, tools, mode, disabled, onChange }: SwitchProps) {
  const [state, color] =
    mode === 'on'
      ? ['On', colors.successStrong]
      : mode === 'tools'
        ? [`Tools Only — ${tools}`, colors.warning]
        : ['Off — staff answer every message', ROSE];
  return (
    <View style={styles.channel} role="group" aria-label={name}>
      <View>
        <Text style={styles.name}>{name}</Text>
        <Text style={[styles.detail, { color }]}>{state}</Text>
      </View>
      <View style={styles.modes}>
        {MODES.map(({ key, text }) => (
          <Pill key={key} text={text} on={key === mode} disabled={disabled} onPress={() => onChange(key)} />
        ))}
      </View>
    </View>
  );
}

type SecurityEvent = AiSecurityStatus['events'][number];

function EventRow({ kind, at, channel, customer_name, customer_id, detail }: SecurityEvent) {
  const { label, color } = EVENT_KINDS[kind] ?? { label: kind, color: colors.text };
  const who = customer_name || (customer_id ? `#${customer_id}` : 'Guest');
  return (
    <View style={styles.event}>
      <Text style={[styles.name, { color }]}>{label}</Text>
      <Text numberOfLines={2} style={styles.detail}>
        {joinWithDots(fmtDT(at), channel, who, detail)}
      </Text>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1, backgroundColor: colors.bg },
  fill: { flex: 1 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, paddingVertical: 11 },
  event: { gap: 2, paddingVertical: 10 },
  channel: { gap: 10, paddingVertical: 12 },
  modes: { flexDirection: 'row', flexWrap: 'wrap', gap: 8 },
  name: { ...type.name, color: colors.text },
  detail: { ...type.label, color: colors.textMuted },
  times: { ...type.amount, color: colors.textSecondary },
});
