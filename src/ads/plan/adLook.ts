import { Dimensions } from 'react-native';
import { SITE_HOST } from '../../foundation/config';
import { responsiveImageSize } from '../../foundation/look/tablet';
import { urlHost } from '../approvals/proposalTexts';
import type { PlannedAd } from './planRecords';

/** The width of an ad's mock-up. It stays the same when the device is rotated. */
export const AD_WIDTH = Math.min(responsiveImageSize(300), Dimensions.get('window').width - 64);

/** The host of the page that an ad opens, without "www."; the shop's own if the ad has no link. */
export const adSiteName = (ad?: Pick<PlannedAd, 'link'>): string =>
  urlHost(ad?.link || SITE_HOST).replace(/^www\./i, '');
