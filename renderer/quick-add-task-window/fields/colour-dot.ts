import { h, type FunctionalComponent } from 'vue';

/** A round mark in a tag's or a choice's own colour, grey without one. */
export const ColourDot: FunctionalComponent<{ color?: string | null }> = ({ color }) =>
  h('span', {
    class: 'size-2.5 shrink-0 rounded-full bg-neutral-400',
    style: { backgroundColor: color ?? undefined },
  });
ColourDot.props = ['color'];
