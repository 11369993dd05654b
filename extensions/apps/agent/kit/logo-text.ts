import { SHAPE_ATTRS, SHAPES } from '#packages/engine'
import { block, listOf } from './markdown.ts'

/** How a logo is drawn, with one as an example. */
export function logoText(example: string): string {
  return [
    listOf([
      '`logo` in `extension.ts` is the inside of an svg on a 24 by 24 grid, without the svg tag around it: the engine draws that.',
      'It has two filled layers, and each shape has its class: `t1` in the ink, `t2` in the second grey.',
      'A hole is cut with `fill-rule="evenodd"` on its path, never painted over in a colour.',
      'It has no colours of its own: no `fill`, `stroke`, `currentColor` or `opacity`. Its class gives a shape its colour.',
      'Its shapes are filled, without strokes, and simple: it is drawn at 16 to 22 pixels.',
      'Never an svg tag, colours or `currentColor`, strokes, style, text or images. With style, text, an image or anything not listed here no logo is drawn at all; an svg tag, colours and strokes draw it wrong.',
      `The tags it may hold: ${[...SHAPES].join(', ')}.`,
      `Their attributes: ${[...SHAPE_ATTRS].join(', ')}.`,
      '`read_back` says “Logo: fine.” when it draws as a mark, and what to mend when it doesn’t.',
    ]),
    'Hello’s logo, as it stands in its `extension.ts`:',
    block('ts', `logo: '${example}',`),
  ].join('\n\n')
}
