/** Every colour, face, size, radius and gap of the app. Screens take them from here. */
export const colors = {
  bg: '#F3F6FB',
  bgDeep: '#E9EEF9',
  surface: '#FFFFFF',
  surfaceCard: '#FFFFFF',
  surfaceSoft: '#F8FBFF',
  surfaceMuted: '#EDF3FB',
  border: '#E2E8F0',
  borderLight: '#F1F5F9',
  borderStrong: 'rgba(37, 99, 235, 0.25)',
  text: '#0F172A',
  textSecondary: '#475569',
  textMuted: '#64748B',
  textFaint: '#94A3B8',
  primary: '#2563EB',
  primaryStrong: '#1D4ED8',
  primaryLight: '#2563EB',
  primarySoft: 'rgba(37, 99, 235, 0.09)',
  success: '#059669',
  successStrong: '#047857',
  successLight: '#059669',
  successSoft: 'rgba(5, 150, 105, 0.1)',
  warning: '#D97706',
  warningSoft: 'rgba(217, 119, 6, 0.12)',
  /** Amber letters on white, and on the light amber of a notice. */
  warningStrong: '#B45309',
  warningInk: '#92400E',
  warningGround: '#FEF3C7',
  danger: '#DC2626',
  dangerSoft: 'rgba(220, 38, 38, 0.1)',
  upiPurple: '#7C3AED',
  upiSoft: 'rgba(124, 58, 237, 0.1)',
  coGreen: '#10B981',
  coGreenStrong: '#059669',
  coGreenSoft: '#ECFDF5',
  coGreenBorder: 'rgba(16, 185, 129, 0.20)',
  coInk: '#0F172A',
  coMuted: '#475569',
  coLine: '#F1F5F9',
  coBg: '#F8FAFC',
  coDue: '#D97706',
} as const;

/** The names under which useAppFonts registers the faces. */
export const fonts = {
  body: 'Manrope_400Regular',
  bodyMedium: 'Manrope_500Medium',
  bodySemi: 'Manrope_600SemiBold',
  bodyBold: 'Manrope_700Bold',
  display: 'SpaceGrotesk_500Medium',
  displayBold: 'SpaceGrotesk_700Bold',
} as const;

/** For amounts in the display faces: even digits, whose 1 keeps clear of the ₹ before it. */
export const evenDigits: { fontVariant: 'tabular-nums'[] } = { fontVariant: ['tabular-nums'] };

export const type = {
  productName: { fontFamily: fonts.bodySemi, fontSize: 13, lineHeight: 17 },
  price: { ...evenDigits, fontFamily: fonts.displayBold, fontSize: 16 },
  priceLarge: { ...evenDigits, fontFamily: fonts.displayBold, fontSize: 22 },
  qty: { ...evenDigits, fontFamily: fonts.display, fontSize: 12 },
  label: { fontFamily: fonts.bodyMedium, fontSize: 12 },
  labelStrong: { fontFamily: fonts.bodySemi, fontSize: 13 },
  button: { fontFamily: fonts.bodyBold, fontSize: 13 },
  title: { fontFamily: fonts.bodyBold, fontSize: 17 },
  caption: { fontFamily: fonts.body, fontSize: 11 },
} as const;

const shadowColor = 'rgb(15, 23, 42)';
export const elevation = {
  sm: {
    shadowColor,
    shadowOffset: { width: 0, height: 6 },
    shadowOpacity: 0.05,
    shadowRadius: 18,
    elevation: 2,
  },
  md: {
    shadowColor,
    shadowOffset: { width: 0, height: 16 },
    shadowOpacity: 0.08,
    shadowRadius: 34,
    elevation: 6,
  },
} as const;

export const radius = { sm: 12, md: 18, lg: 24 } as const;

export const spacing = { xs: 4, sm: 8, md: 12, lg: 16, xl: 24 } as const;

/** The inset of page content, headers and sheets from the screen's edges. */
export const SCREEN_X = spacing.lg;
/** The gap between the sections of a page. */
export const SECTION_Y = spacing.md;
/** What the floating button takes of a page's lower right corner. Nothing to press may end there. */
export const FLOATING_ROOM = 52 + SCREEN_X;
