import { h, type FunctionalComponent } from 'vue';

interface IconProps {
  /** Width and height in pixels. */
  size?: number | string;
  className?: string;
}

export type Icon = FunctionalComponent<IconProps>;

/** Lines are this thick at every size, so that icons look like one family. */
const LINE_WIDTH = 1.5;

function icon(path: string, defaultSize: number, paint: (size: number) => object): Icon {
  const draw: Icon = ({ size = defaultSize, className }) =>
    h(
      'svg',
      {
        width: size,
        height: size,
        viewBox: '0 0 24 24',
        class: ['shrink-0', className],
        'aria-hidden': true,
        ...paint(parseFloat(`${size}`)),
      },
      h('path', { d: path }),
    );
  draw.props = { size: [Number, String], className: String };
  return draw;
}

/* The marks let the build drop the icons that a page doesn't draw. */

/** A drawing of lines on a square of 24 units, in the colour of the text around it. */
/* @__NO_SIDE_EFFECTS__ */
export function lineIcon(path: string, defaultSize = 24): Icon {
  return icon(path, defaultSize, (size) => ({
    fill: 'none',
    stroke: 'currentColor',
    'stroke-width': (LINE_WIDTH * 24) / size,
    'stroke-linecap': 'round',
    'stroke-linejoin': 'round',
  }));
}

/** As `lineIcon`, with filled areas; an area inside another one is a hole. */
/* @__NO_SIDE_EFFECTS__ */
export function solidIcon(path: string, defaultSize = 24): Icon {
  return icon(path, defaultSize, () => ({ fill: 'currentColor', 'fill-rule': 'evenodd' }));
}
