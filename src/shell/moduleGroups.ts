import type { IconName } from '../foundation/kit/Icon';
import type { PermissionMap } from '../foundation/session/permissions';
import { canAccess } from '../pages/access';
import type { PageKey } from '../pages/pages';

/** A tile that opens a page. Two tiles may open the same page. */
export type ModuleTile = {
  key: string;
  label: string;
  /** A Feather icon, or one of FontAwesome 5 if `fa5` is set. */
  icon: IconName;
  fa5?: boolean;
  color: string;
  page: PageKey;
};

export type ModuleGroup = { title: string; items: readonly ModuleTile[] };

/** The colours have no meaning. They only make a tile easier to find again. */
export const MODULE_GROUPS: readonly ModuleGroup[] = [
  {
    title: 'Sales & Money',
    items: [
      { key: 'sale', label: 'Sale', icon: 'shopping-cart', color: '#2563EB', page: 'pos' },
      { key: 'scan', label: 'Scan & Find', icon: 'maximize', color: '#0F766E', page: 'scan' },
      { key: 'bills', label: 'Bills', icon: 'file-text', color: '#0284C7', page: 'bills' },
      { key: 'orders', label: 'Orders', icon: 'shopping-bag', color: '#D97706', page: 'orders' },
      {
        key: 'subscriptions',
        label: 'Subscriptions',
        icon: 'repeat',
        color: '#7C3AED',
        page: 'subscriptions',
      },
      {
        key: 'online_payments',
        label: 'Online Pay',
        icon: 'credit-card',
        color: '#4F46E5',
        page: 'online_payments',
      },
      { key: 'order_alerts', label: 'Order Alerts', icon: 'bell', color: '#DC2626', page: 'order_alerts' },
      { key: 'purchases', label: 'Purchases', icon: 'package', color: '#059669', page: 'purchases' },
      { key: 'expenses', label: 'Expenses', icon: 'file-minus', color: '#E11D48', page: 'expenses' },
      { key: 'pay_in', label: 'Payment In', icon: 'arrow-down-left', color: '#0D9488', page: 'payment_in' },
      { key: 'pay_out', label: 'Payment Out', icon: 'arrow-up-right', color: '#EA580C', page: 'payment_out' },
      { key: 'party', label: 'Parties', icon: 'users', color: '#4338CA', page: 'party' },
      { key: 'cashbank', label: 'Cash & Bank', icon: 'credit-card', color: '#0369A1', page: 'cash_bank' },
      { key: 'upi', label: 'UPI QR', icon: 'qrcode', fa5: true, color: '#16A34A', page: 'payment_qr' },
    ],
  },
  {
    title: 'Stock & Factory',
    items: [
      { key: 'products', label: 'Products', icon: 'box', color: '#B45309', page: 'products' },
      { key: 'labels', label: 'Labels', icon: 'tag', color: '#0891B2', page: 'labels' },
      { key: 'gifts', label: 'Gift Wishes', icon: 'gift', color: '#DB2777', page: 'gifts' },
      { key: 'shipping', label: 'Shipping Label', icon: 'truck', color: '#475569', page: 'shipping' },
      { key: 'godowns', label: 'Godowns', icon: 'archive', color: '#92400E', page: 'godowns' },
      { key: 'factory', label: 'Manufacturing', icon: 'tool', color: '#7C3AED', page: 'factory' },
      { key: 'suppliers', label: 'Suppliers', icon: 'truck', color: '#0F766E', page: 'party' },
    ],
  },
  {
    title: 'Marketing & Team',
    items: [
      { key: 'whatsapp', label: 'WhatsApp', icon: 'whatsapp', fa5: true, color: '#16A34A', page: 'whatsapp' },
      { key: 'ads', label: 'Ads', icon: 'target', color: '#2563EB', page: 'ads' },
      { key: 'analytics', label: 'Analytics', icon: 'bar-chart-2', color: '#7C3AED', page: 'analytics' },
      { key: 'instagram', label: 'Instagram', icon: 'instagram', color: '#C026D3', page: 'instagram' },
      {
        key: 'google_posts',
        label: 'Google Posts',
        icon: 'google',
        fa5: true,
        color: '#DB4437',
        page: 'google_posts',
      },
      { key: 'ai_security', label: 'AI Security', icon: 'shield', color: '#334155', page: 'ai_security' },
      { key: 'website', label: 'Website', icon: 'monitor', color: '#0284C7', page: 'website' },
      { key: 'media', label: 'Media', icon: 'image', color: '#9333EA', page: 'media' },
      { key: 'fleet', label: 'Fleet Map', icon: 'map-pin', color: '#DC2626', page: 'fleet' },
      { key: 'hrm', label: 'Staff & HR', icon: 'user-check', color: '#059669', page: 'salary' },
      { key: 'account', label: 'My Account', icon: 'user', color: '#475569', page: 'account' },
    ],
  },
];

/** The groups with the tiles that the person may open. A group without any is left out. */
export const filterModuleGroups = (permissions: PermissionMap | undefined, role?: string): ModuleGroup[] =>
  MODULE_GROUPS.map(({ title, items }) => ({
    title,
    items: items.filter(({ page }) => canAccess(page, { permissions: permissions ?? {}, role })),
  })).filter(({ items }) => items.length > 0);
