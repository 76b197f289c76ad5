type FestivalTheme = { key: string; name: string; dates: string; color: string };

/** The web store's seasonal themes. "auto" changes them with the festival calendar. */
export const FESTIVAL_THEMES: readonly FestivalTheme[] = [
  {
    key: 'auto',
    name: 'Auto (Panchang Calendar)',
    dates: 'Year-round dynamic detection',
    color: '#D97706',
  },
  { key: 'ganesh', name: 'Ganesh Chaturthi (Bappa)', dates: 'Aug - Sep (Ganesh Utsav)', color: '#D97706' },
  { key: 'navratri', name: 'Navratri & Dussehra', dates: 'Sep - Oct (9 Holy Nights)', color: '#DB2777' },
  { key: 'dhanteras', name: 'Dhanteras Shubh Labh', dates: 'Oct - Nov (Dhanteras)', color: '#D97706' },
  { key: 'diwali', name: 'Diwali Mahotsav', dates: 'Oct - Nov (Deepavali)', color: '#B8001F' },
  { key: 'sankranti', name: 'Makar Sankranti & Uttarayan', dates: '13 - 16 January', color: '#0EA5E9' },
  { key: 'holi', name: 'Holi Rangotsav', dates: 'March (Phalguna Purnima)', color: '#C026D3' },
  { key: 'rakhi', name: 'Raksha Bandhan', dates: 'August (Shravana Purnima)', color: '#7C3AED' },
  {
    key: 'off',
    name: 'Standard Store (No Festival)',
    dates: 'Standard year-round mode',
    color: '#475569',
  },
];
