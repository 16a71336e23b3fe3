/** Signs that people type as others, though they are none with a mark. */
const SIGNS: Readonly<Record<string, string>> = {
  ß: 'ss',
  ı: 'i',
  ø: 'o',
  ł: 'l',
  đ: 'd',
  æ: 'ae',
  œ: 'oe',
  ð: 'd',
  þ: 'th',
  ς: 'σ',
  // Phones write it by themselves.
  '’': "'",
};
const MARKS = /[\u0300-\u036f]/g;
const OTHERS = new RegExp(`[${Object.keys(SIGNS).join('')}]`, 'g');

/**
 * A text as searches compare it: people who look for "José" or "İzmir" may type "jose" and "izmir", and
 * what they paste can write the same letters in another way.
 */
export const foldText = (text: string): string =>
  text
    .normalize('NFKD')
    .replace(MARKS, '')
    // Else "가" would be found in "강", and "カ" in "ガ".
    .normalize('NFC')
    .toLowerCase()
    .replace(OTHERS, (sign) => SIGNS[sign] ?? sign);
