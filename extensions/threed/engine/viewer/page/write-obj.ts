import { Matrix3, Mesh, type Object3D, Vector3 } from 'three'

const LINES = 50_000

/**
 * The triangles of a plain model as an OBJ. It comes in pieces: the text of a large model is longer than any
 * one text may be.
 */
export function objOf(model: InstanceType<typeof Object3D>): string[] {
  const pieces: string[] = []
  let lines: string[] = []
  const write = (line: string) => {
    if (lines.push(line) < LINES) return
    pieces.push(`${lines.join('\n')}\n`)
    lines = []
  }
  // Points are numbered through all meshes, from 1; each has its own place and normal.
  const next = { v: 1, vt: 1, vn: 1 }

  model.traverse((mesh: InstanceType<typeof Object3D>) => {
    if (!(mesh instanceof Mesh)) return
    const { position, uv, normal } = mesh.geometry.attributes
    const { index } = mesh.geometry
    const turned = new Matrix3().getNormalMatrix(mesh.matrixWorld)
    const point = new Vector3()
    write(`o ${mesh.name.replace(/\s+/g, ' ') || 'model'}`)
    for (let at = 0; at < position.count; at++) {
      const { x, y, z } = point.fromBufferAttribute(position, at).applyMatrix4(mesh.matrixWorld)
      write(`v ${short(x)} ${short(y)} ${short(z)}`)
    }
    // Their v runs upward, and that of a GLB downward.
    for (let at = 0; at < (uv?.count ?? 0); at++)
      write(`vt ${short(uv.getX(at))} ${short(1 - uv.getY(at))}`)
    for (let at = 0; at < (normal?.count ?? 0); at++) {
      const { x, y, z } = point.fromBufferAttribute(normal, at).applyNormalMatrix(turned)
      write(`vn ${short(x)} ${short(y)} ${short(z)}`)
    }

    const corner = (at: number) => {
      const place = index ? index.getX(at) : at
      const texture = uv ? next.vt + place : ''
      if (normal) return `${next.v + place}/${texture}/${next.vn + place}`
      return uv ? `${next.v + place}/${texture}` : `${next.v + place}`
    }
    const corners = (index ?? position).count
    for (let at = 0; at + 2 < corners; at += 3)
      write(`f ${corner(at)} ${corner(at + 1)} ${corner(at + 2)}`)
    next.v += position.count
    next.vt += uv?.count ?? 0
    next.vn += normal?.count ?? 0
  })
  return [...pieces, `${lines.join('\n')}\n`]
}

/** Six digits, of which the models of makers need four. */
function short(value: number) {
  return Math.round(value * 1e6) / 1e6
}
