import type { ComponentProps } from 'react';
import { SearchInput } from '../foundation/kit/SearchInput';

type Props = Omit<ComponentProps<typeof SearchInput>, 'placeholder'> & { placeholder?: string };

export const SearchBar = ({ placeholder = 'Search Products...', ...field }: Props) => (
  <SearchInput placeholder={placeholder} {...field} />
);
