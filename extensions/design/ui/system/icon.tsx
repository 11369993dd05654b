/** A drawing of somebody’s, in the ink: as a mask its markup does nothing. */
export function Icon({ svg, name }: { svg: string; name?: string }) {
  const mask = `url("data:image/svg+xml,${encodeURIComponent(svg)}")`
  return (
    <span className="design-icon" title={name} style={{ maskImage: mask }}>
      {name && <span className="c-unseen">{name}</span>}
    </span>
  )
}
