// biome-ignore-all format: each mark is one line, as whoever writes an extension is told of them
/*
 * The kit’s own marks: the inside of an svg on a 24 by 24 grid, of filled shapes in two layers, t1
 * in the ink and t2 in the second grey. A hole is cut with the even-odd rule.
 */

export const PENCIL = '<path class="t2" d="M3 17.5 14.5 6 18 9.5 6.5 21H3z"/><path class="t1" d="m15.5 5 2-2L21 6.5l-2 2z"/>'
export const BELL = '<path class="t1" d="M12 3a6 6 0 0 1 6 6v5l2 3H4l2-3V9a6 6 0 0 1 6-6z"/><path class="t2" d="M9.5 18.5h5a2.5 2.5 0 0 1-5 0z"/>'
export const HOME = '<path class="t2" d="M5 11h14v9H5z"/><path class="t1" d="m12 3 10 9H2z"/>'

/** All of them by name, as a screen asks for them. */
export const MARKS = {
  PENCIL,
  BELL,
  HOME,
  general: '<path class="t2" d="M3 6.5h18V9H3zM3 15h18v2.5H3z"/><circle class="t1" cx="15.5" cy="7.75" r="3.2"/><circle class="t1" cx="8.5" cy="16.25" r="3.2"/>',
}
