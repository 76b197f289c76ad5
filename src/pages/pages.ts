import type { IconName, IconSet } from '../foundation/kit/Icon';
import type { PageRight } from '../foundation/session/permissions';

/**
 * Every page of the app. Tabs, menus, the quick switch, links and access rights all read this table. If a role's
 * usual pages leave some tabs free, the next pages of this table fill them. `shell/screens.tsx` says which
 * component draws which page.
 */
const TABLE = [
  { key: 'dashboard', label: 'Home', icon: 'home', permission: 'page_dashboard', ownerOnly: true },
  { key: 'pos', label: 'POS', icon: 'grid', permission: 'page_pos' },
  { key: 'orders', label: 'Orders', icon: 'shopping-bag', permission: 'page_orders', accent: '#D97706' },
  { key: 'subscriptions', label: 'Subscriptions', icon: 'repeat', permission: 'page_subscriptions' },
  { key: 'online_payments', label: 'Online Pay', icon: 'credit-card', permission: 'page_online_payments' },
  { key: 'order_alerts', label: 'Order Alerts', icon: 'bell', permission: 'page_order_alerts' },
  { key: 'fleet', label: 'Fleet Map', icon: 'map-pin', permission: 'page_orders' },
  { key: 'bills', label: 'Bills', icon: 'file-text', permission: 'page_bills' },
  { key: 'party', label: 'Party', icon: 'users', permission: 'page_clients' },
  {
    key: 'whatsapp',
    label: 'WhatsApp',
    icon: 'whatsapp',
    iconSet: 'fa5',
    permission: 'page_whatsapp',
    accent: '#25D366',
    avoidsKeyboardItself: true,
  },
  {
    key: 'factory',
    label: 'Factory',
    icon: 'factory',
    iconSet: 'mci',
    permission: 'page_factory',
    accent: '#7C3AED',
  },
  {
    key: 'purchases',
    label: 'Purchases',
    icon: 'shopping-cart',
    permission: 'page_purchases',
    accent: '#059669',
  },
  { key: 'products', label: 'Products', icon: 'package', permission: 'page_products' },
  { key: 'labels', label: 'Labels', icon: 'tag', permission: 'page_labels', accent: '#0891B2' },
  { key: 'gifts', label: 'Gift Wishes', icon: 'gift', permission: 'page_labels' },
  { key: 'shipping', label: 'Shipping', icon: 'truck', permission: 'page_orders' },
  { key: 'scan', label: 'Scan', icon: 'maximize', tabPermission: 'page_scan', accent: '#0F766E' },
  { key: 'godowns', label: 'Godowns', icon: 'warehouse', iconSet: 'mci', permission: 'page_godowns' },
  { key: 'ads', label: 'Ads', icon: 'trending-up', permission: 'page_ads', avoidsKeyboardItself: true },
  { key: 'website_ads', label: 'Web Ads', icon: 'globe', permission: 'page_ads' },
  { key: 'website', label: 'Website', icon: 'monitor', permission: 'page_website' },
  {
    key: 'analytics',
    label: 'Analytics',
    icon: 'bar-chart-2',
    permission: 'page_analytics',
    accent: '#7C3AED',
  },
  { key: 'salary', label: 'Salary', icon: 'credit-card', permission: 'page_salary', accent: '#059669' },
  {
    key: 'payment_qr',
    label: 'UPI QR',
    icon: 'qrcode',
    iconSet: 'fa5',
    permission: 'page_payment_qr',
    accent: '#16A34A',
  },
  { key: 'media', label: 'Media', icon: 'image', permission: 'page_media', avoidsKeyboardItself: true },
  { key: 'instagram', label: 'Instagram', icon: 'instagram', permission: 'page_instagram' },
  {
    key: 'google_posts',
    label: 'Google Posts',
    icon: 'google',
    iconSet: 'fa5',
    permission: 'page_instagram',
  },
  { key: 'ai_security', label: 'AI Security', icon: 'shield', permission: 'page_dashboard' },
  {
    key: 'expenses',
    label: 'Expenses',
    // The icon "receipt" of this set is a solid block at this size.
    icon: 'receipt-text-outline',
    iconSet: 'mci',
    permission: 'page_expenses',
    accent: '#E11D48',
  },
  {
    key: 'payment_in',
    label: 'Pay In',
    icon: 'arrow-down-left',
    permission: 'page_clients',
    accent: '#0D9488',
  },
  {
    key: 'payment_out',
    label: 'Pay Out',
    icon: 'arrow-up-right',
    permission: 'page_purchases',
    accent: '#EA580C',
  },
  {
    key: 'cash_bank',
    label: 'Cash & Bank',
    icon: 'bank-outline',
    iconSet: 'mci',
    permission: 'page_dashboard',
    accent: '#0369A1',
  },
  { key: 'reviews', label: 'Reviews', icon: 'star', permission: 'page_products' },
  { key: 'account', label: 'Account', icon: 'user' },
] as const;

export type PageKey = (typeof TABLE)[number]['key'];

export type Page = {
  key: PageKey;
  label: string;
  icon: IconName;
  iconSet?: IconSet;
  /** The permission that opens the page; without one it is open to everybody. */
  permission?: PageRight;
  /** A further permission that the page needs to be a bottom tab. */
  tabPermission?: PageRight;
  /** The colour of its active tab; the app's primary colour unless given. */
  accent?: string;
  /** The page itself keeps its content above the keyboard. */
  avoidsKeyboardItself?: boolean;
  ownerOnly?: boolean;
};

export const PAGES: readonly Page[] = TABLE;

export const PAGE_BY_KEY = Object.fromEntries(PAGES.map((page) => [page.key, page])) as Record<PageKey, Page>;

export type Navigate = (page: PageKey) => void;
