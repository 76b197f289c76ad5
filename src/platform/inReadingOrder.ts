/**
 * Sorts views that may overtake each other. Android reads views aloud from top to bottom, in whatever order they are drawn, so
 * they stay as they are: it takes an overtaken view out of the window for a moment, and a field in it loses the keyboard.
 */
export const inReadingOrder = <View>(views: View[], _placeOf: (view: View) => number): View[] => views;
