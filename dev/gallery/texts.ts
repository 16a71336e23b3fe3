/** Content that layouts have to survive. */
export const LONG_TEXT =
  'Quarterly review of the customer portal with the design team, the people from support and everyone who asked for an invitation last week';
export const LONG_WORD =
  'Donaudampfschifffahrtselektrizitätenhauptbetriebswerkbauunterbeamtengesellschaft';
/** Written from right to left. */
export const HEBREW_NAME = 'תכנון מחדש של פורטל הלקוחות יחד עם צוות העיצוב והתמיכה';
export const MANY_LINES = Array.from(
  { length: 40 },
  (_, index) => `Line ${index + 1}: ${LONG_TEXT}`,
);
