import Tooltip from '@shared/kit/controls/Tooltip.vue';
import type { TooltipPosition } from '@shared/kit/controls/tooltip-placement';
import { h, type FunctionalComponent } from 'vue';

interface HoverTipProps {
  text: string;
  isHovered: boolean;
  position?: TooltipPosition;
  variant?: 'default' | 'card';
}

/** A tooltip that exists only in the row under the pointer, so that long lists scroll. */
export const HoverTip: FunctionalComponent<HoverTipProps> = (
  { text, isHovered, position = 'bottom-start', variant },
  { slots },
) =>
  isHovered
    ? h(Tooltip, { text, position, variant }, slots)
    : h('span', { class: 'inline-flex max-w-full min-w-0' }, slots.default?.());
HoverTip.props = ['text', 'isHovered', 'position', 'variant'];
