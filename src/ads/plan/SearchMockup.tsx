import { StyleSheet, View } from 'react-native';
import { SHOP_CITY, SHOP_NAME } from '../../foundation/config';
import { Icon } from '../../foundation/kit/Icon';
import { Text } from '../../foundation/kit/Text';
import { colors, fonts, radius, type } from '../../foundation/look/tokens';
import { AD_WIDTH } from './adLook';
import type { PlannedSearch } from './planRecords';
import { searchHeadline } from './planRules';
import { HEADLINE_COLOR } from '../kit/adColors';

/**
 * A keyword as a customer would type it, without the brackets and quotes that tell Google how exactly it has
 * to match.
 */
export const exampleSearchText = ({ keywords }: Pick<PlannedSearch, 'keywords'>): string =>
  keywords[0]?.replace(/[[\]"]/g, '') || `dry fruits shop ${SHOP_CITY.toLowerCase()}`;

/** A mock-up of an ad in Google's search results. */
export const SearchMockup = ({ search, site }: { search: PlannedSearch; site: string }) => (
  <View style={styles.page}>
    <Text style={styles.google}>Google</Text>
    <View style={styles.bar}>
      <Icon name="search" size={15} color={colors.textMuted} />
      <Text numberOfLines={1} style={[styles.text, styles.fill]}>
        {exampleSearchText(search)}
      </Text>
    </View>
    <View style={styles.result}>
      <Text style={styles.sponsored}>Sponsored</Text>
      <Text style={styles.shop}>{SHOP_NAME}</Text>
      <Text numberOfLines={1} style={styles.address}>
        www.{site}
        {search.path && ` › ${search.path}`}
      </Text>
      <Text style={styles.headline}>{searchHeadline(search)}</Text>
      <Text style={styles.text}>{search.descriptions.slice(0, 2).join(' ')}</Text>
    </View>
  </View>
);

const styles = StyleSheet.create({
  page: { width: AD_WIDTH, gap: 12, padding: 12 },
  // Looks like Google's logo.
  google: {
    fontFamily: fonts.bodyBold,
    fontSize: 22,
    lineHeight: 30,
    color: '#4285F4',
    textAlign: 'center',
  },
  bar: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 8,
    height: 40,
    paddingHorizontal: 13,
    borderWidth: 1,
    borderColor: colors.border,
    borderRadius: 20,
  },
  fill: { flex: 1 },
  text: { ...type.textSmall, color: colors.textSecondary },
  result: { gap: 2, padding: 12, borderWidth: 1, borderColor: colors.border, borderRadius: radius.sm },
  sponsored: { ...type.badge, color: colors.text },
  shop: { ...type.labelStrong, color: colors.text },
  address: { ...type.label, color: colors.textMuted },
  headline: { ...type.textLarge, lineHeight: 21, color: HEADLINE_COLOR },
});
