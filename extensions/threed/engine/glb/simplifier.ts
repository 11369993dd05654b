import { MeshoptSimplifier } from 'three/addons/libs/meshopt_simplifier.module.js'

/** About so many of the corners, over the same vertices. `permissive` may also part what is joined. */
export type Simplify = (
  corners: Uint32Array,
  positions: Float32Array,
  target: number,
  permissive?: boolean,
) => Uint32Array

/** Its memory never shrinks, and a failure leaves it broken: only for a thread that ends soon. */
export async function simplifier(): Promise<Simplify> {
  await MeshoptSimplifier.ready
  return (corners, positions, target, permissive = false) => {
    const options = permissive ? ['Permissive'] : []
    return MeshoptSimplifier.simplify(corners, positions, 3, target, 1, options)[0]
  }
}
