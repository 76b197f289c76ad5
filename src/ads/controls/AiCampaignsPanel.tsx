import { useState } from 'react';
import { StyleSheet, View } from 'react-native';
import { IconButton } from '../../foundation/kit/IconButton';
import { Panel } from '../../foundation/kit/Panel';
import { RemoveButton } from '../../foundation/kit/RemoveButton';
import { Text } from '../../foundation/kit/Text';
import { colors, type } from '../../foundation/look/tokens';
import { useIsAnyLockHeld, useNamedLock } from '../../foundation/turns/useNamedLock';
import type { PilotCampaign } from '../adsRecords';
import { AdButton } from '../kit/AdButton';
import { rupeesOrDash } from '../kit/adLabels';
import { PlatformDot } from '../kit/PlatformDot';
import { campaignAction, checkNow, getPilotState } from '../pilotClient';
import type { ControlProps } from './ControlsTab';

const CHECK_LOCK = 'ad controls check';
const FALLBACK_MESSAGE = 'Could not do that.';

/** Reads the current state of a campaign; undefined if it is gone. */
const fetchCurrentCampaign = async ({ id }: PilotCampaign): Promise<PilotCampaign | undefined> =>
  (await getPilotState()).campaigns.find((one) => one.id === id);

/** Lists the campaigns that the AI has made, with buttons to pause, resume and delete them. */
export function AiCampaignsPanel({ pilot: { campaigns }, adChanges, change }: ControlProps) {
  const isChecking = useNamedLock(CHECK_LOCK).running;
  const [deleting, setDeleting] = useState<PilotCampaign['id'] | null>(null);

  const check = () =>
    adChanges.start({
      lockName: CHECK_LOCK,
      change: checkNow,
      hasHappened: async () => false,
      done: 'Check shuru — 1 minute mein ho jaayega.',
      fallbackMessage: FALLBACK_MESSAGE,
    });

  const switchOver = (campaign: PilotCampaign) =>
    adChanges.start({
      lockName: `ad controls switch ${campaign.id}`,
      change: () => campaignAction(campaign.id, campaign.isActive ? 'pause' : 'resume'),
      hasHappened: async () => (await fetchCurrentCampaign(campaign))?.isActive === !campaign.isActive,
      updatePage: () =>
        change((now) => ({
          ...now,
          campaigns: now.campaigns.map((one) =>
            one.id === campaign.id ? { ...one, isActive: !campaign.isActive } : one,
          ),
        })),
      done: campaign.isActive ? 'Ruk gayi — kharcha band.' : 'Phir se chalu.',
      fallbackMessage: FALLBACK_MESSAGE,
    });

  const remove = (campaign: PilotCampaign) =>
    adChanges.start({
      lockName: `ad controls delete ${campaign.id}`,
      change: () => campaignAction(campaign.id, 'delete'),
      hasHappened: async () => !(await fetchCurrentCampaign(campaign)),
      done: 'Delete ho gayi.',
      fallbackMessage: FALLBACK_MESSAGE,
      after: () => setDeleting((now) => (now === campaign.id ? null : now)),
    });

  return (
    <Panel
      title="AI Ki Campaigns"
      sub="Roz subah 9 baje AI saari ads check karta hai aur paisa bigaadne wali ads khud band karta hai."
      aside={
        <AdButton
          kind="ghost"
          icon="shield"
          text="Check Now"
          busy={isChecking}
          onPress={() => void check()}
        />
      }
    >
      {!campaigns.length && (
        <Text style={styles.small}>Abhi koi nahi. AI Studio mein bolo &quot;ads banao&quot;.</Text>
      )}
      {campaigns.map((campaign) => (
        <Row
          key={`${campaign.platform} ${campaign.id}`}
          campaign={campaign}
          asks={deleting === campaign.id}
          onAsk={(asks) => setDeleting(asks ? campaign.id : null)}
          onSwitch={() => void switchOver(campaign)}
          onDelete={() => void remove(campaign)}
        />
      ))}
    </Panel>
  );
}

type RowProps = {
  campaign: PilotCampaign;
  /** Whether the user is being asked to confirm the deletion. */
  asks: boolean;
  onAsk: (asks: boolean) => void;
  onSwitch: () => void;
  onDelete: () => void;
};

function Row({ campaign, asks, onAsk, onSwitch, onDelete }: RowProps) {
  const { id, name, platform, dailyBudget, isActive } = campaign;
  const isSwitching = useNamedLock(`ad controls switch ${id}`).running;
  const isDeleting = useNamedLock(`ad controls delete ${id}`).running;
  // The lock names of all changes on this tab begin like this.
  const anyRuns = useIsAnyLockHeld('ad controls');
  return (
    <View style={styles.row}>
      <View style={styles.line}>
        <PlatformDot platform={platform} />
        <View style={styles.texts}>
          <Text numberOfLines={2} style={styles.name}>
            {name}
          </Text>
          <Text style={styles.small}>
            {platform === 'meta' ? 'Meta' : 'Google'} · {rupeesOrDash(dailyBudget)}/din ·{' '}
            <Text style={isActive && { color: colors.success }}>{isActive ? 'Chal rahi' : 'Ruki hui'}</Text>
          </Text>
        </View>
        <IconButton
          icon={isActive ? 'pause' : 'play'}
          label={`${isActive ? 'Pause' : 'Resume'} ${name}`}
          size={40}
          busy={isSwitching}
          disabled={anyRuns}
          onPress={onSwitch}
        />
        <RemoveButton label={`Delete ${name}`} size={40} onPress={() => onAsk(!asks)} />
      </View>
      {asks && (
        <View style={styles.question}>
          <Text style={styles.sure}>Hamesha ke liye delete? Wapas nahi aayegi.</Text>
          <AdButton kind="ghost" icon="x" text="Nahi" onPress={() => onAsk(false)} />
          <AdButton kind="danger" icon="trash-2" text="Delete" busy={isDeleting} onPress={onDelete} />
        </View>
      )}
    </View>
  );
}

const styles = StyleSheet.create({
  row: { gap: 10, paddingVertical: 10, borderTopWidth: 1, borderTopColor: colors.borderLight },
  line: { flexDirection: 'row', alignItems: 'center', gap: 10 },
  texts: { flex: 1, gap: 1 },
  name: { ...type.name, color: colors.text },
  small: { ...type.label, color: colors.textMuted },
  question: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: 8,
  },
  sure: { flexGrow: 1, ...type.labelStrong, color: colors.danger },
});
