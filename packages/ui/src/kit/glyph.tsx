/** A logo as extension.ts holds it: a whole svg, or the inside of one on a 24 by 24 grid. */
export function Glyph(props: { logo: string; size?: number }) {
  const { size = 16 } = props
  return <svg className="k-glyph" viewBox="0 0 24 24" width={size} height={size} aria-hidden />
}
