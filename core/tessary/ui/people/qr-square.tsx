import type { Square } from '../../engine/square.ts'

/** What a scanner needs free around it, in modules. */
const QUIET = 4

/** A link as a QR code: dark on light in every look, or some scanners don’t see it. */
export function QrSquare({ square, label }: { square: Square; label: string }) {
  const { size, path } = square
  const side = size + 2 * QUIET
  return (
    <svg className="tessary-qr" viewBox={`${-QUIET} ${-QUIET} ${side} ${side}`} role="img">
      <title>{label}</title>
      <rect x={-QUIET} y={-QUIET} width={side} height={side} fill="white" />
      <path d={path} fill="black" shapeRendering="crispEdges" />
    </svg>
  )
}
