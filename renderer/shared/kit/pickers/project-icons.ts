import { h, type FunctionalComponent } from 'vue';
import { IconStar, IconStarFilled } from '../icons';

export const StarredIcon: FunctionalComponent = () =>
  h(IconStarFilled, { size: 16, className: 'text-[#FFC107]' });

export const NotStarredIcon: FunctionalComponent = () =>
  h(IconStar, { size: 16, className: 'text-[#9E9E9E]' });

export const NoProjectIcon: FunctionalComponent = () =>
  h(
    'svg',
    { width: 16, height: 16, viewBox: '0 0 16 16', class: 'shrink-0', 'aria-hidden': true },
    h('circle', {
      cx: 8,
      cy: 8,
      r: 6.5,
      fill: 'none',
      stroke: '#BDBDBD',
      'stroke-width': 1.5,
      'stroke-dasharray': '2.6 2.5',
    }),
  );
