import { Dimensions } from 'react-native';
import { SITE_HOST } from '../../foundation/config';
import { pictured } from '../../foundation/look/tablet';
import { hostOf } from '../approvals/proposalTexts';
import type { PlannedAd } from './planRecords';

/** How wide an ad is drawn, taken once. */
export const AD_WIDTH = Math.min(pictured(300), Dimensions.get('window').width - 64);

/** The shop's website as people read it: where the ad leads, or the shop's own for one that leads nowhere. */
export const siteOf = (ad?: Pick<PlannedAd, 'link'>): string =>
  hostOf(ad?.link || SITE_HOST).replace(/^www\./i, '');
