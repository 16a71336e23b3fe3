import type { CalendarEntry } from './records';

export const EVENT_COLOUR = '#039BE5';

interface TimeBlockColours {
  background: string;
  stroke: string | null;
  hover: string;
  active: string;
  indicator: string;
}

interface TimeBlockPalette {
  /** Blocks that the service's AI made. */
  ai: TimeBlockColours;
  purple: TimeBlockColours;
  iconColor: string;
  iconSubtle: string;
  borderStrong: string;
  backgroundDefault: string;
  textDefault: string;
  textDisabled: string;
}

export const TIME_BLOCK_PALETTE: Readonly<Record<'light' | 'dark', TimeBlockPalette>> = {
  light: {
    purple: {
      background: '#f3effe',
      stroke: null,
      hover: '#bba1ff',
      active: '#7450d2',
      indicator: '#bba1ff',
    },
    ai: {
      background: '#ffeff9',
      stroke: '#ffeff9',
      hover: '#ffa0dd',
      active: '#e557b3',
      indicator: '#ffa0dd',
    },
    iconColor: '#7450d2',
    iconSubtle: '#8f96b3',
    borderStrong: '#8f96b3',
    backgroundDefault: '#ffffff',
    textDefault: '#0b0f1f',
    textDisabled: '#8f96b3',
  },
  dark: {
    purple: {
      background: '#3a334d',
      stroke: null,
      hover: '#9887c5',
      active: '#cec0f2',
      indicator: '#9887c5',
    },
    ai: {
      background: '#4d3343',
      stroke: '#4d3343',
      hover: '#c587af',
      active: '#f2c0e0',
      indicator: '#c587af',
    },
    iconColor: '#7450d2',
    iconSubtle: '#a4aac1',
    borderStrong: '#5d6689',
    backgroundDefault: '#141515',
    textDefault: '#eef1f5',
    textDisabled: '#868dac',
  },
};

export const calendarEntryColour = ({ isTimeBlock }: Pick<CalendarEntry, 'isTimeBlock'>): string =>
  isTimeBlock ? TIME_BLOCK_PALETTE.light.iconColor : EVENT_COLOUR;
