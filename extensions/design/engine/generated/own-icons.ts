/** The design’s own icons: cleaned SVG texts by refs such as "yours/my-icon". */
export function ownIcons(_dir: string): Map<string, string> {
  throw new Error('not here yet')
}

/** One icon’s SVG text, from the design’s own or a shipped set. */
export function iconSvg(
  _dir: string,
  _ref: string,
  _own: Map<string, string> = ownIcons(_dir),
): string | undefined {
  throw new Error('not here yet')
}
