import { IconButton } from './IconButton';

type Props = { label?: string; size?: number; busy: boolean; onPress: () => void };

/** Reloads a page. Stands beside its title. */
export const RefreshButton = ({ label = 'Refresh', size = 40, ...button }: Props) => (
  <IconButton {...button} icon="refresh-cw" label={label} size={size} />
);
