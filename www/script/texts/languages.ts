/** The app's languages, in the order in which the tables have their texts. */
export const LANGUAGES = ['en', 'de', 'fr', 'it', 'es', 'ro'] as const;
export type Language = (typeof LANGUAGES)[number];
