import {
  BufferAttribute,
  type BufferGeometry,
  Group,
  Matrix4,
  Mesh,
  type Object3D,
  Vector3,
} from 'three'

type Model = InstanceType<typeof Object3D>

const FLIP = new Matrix4().makeScale(-1, 1, 1)

/**
 * A model’s meshes side by side, each as files for other tools can hold it: bent by no bones and never
 * mirrored, which phones and printers take for inside out. The model itself stays as it is, and what it
 * stands on or how it is turned doesn’t count.
 */
export function plainModel(model: Model): InstanceType<typeof Group> {
  const plain = new Group()
  const stage = model.parent
  model.removeFromParent()
  model.updateMatrixWorld(true)
  model.traverse((mesh: Model) => {
    if (!(mesh instanceof Mesh)) return
    const mirrored = mesh.matrixWorld.determinant() < 0
    const copy = new Mesh(plainShape(mesh, mirrored), mesh.material)
    copy.name = mesh.name
    copy.matrixAutoUpdate = false
    copy.matrix.copy(mesh.matrixWorld)
    if (mirrored) copy.matrix.multiply(FLIP)
    plain.add(copy)
  })
  stage?.add(model)
  plain.updateMatrixWorld(true)
  return plain
}

function plainShape(mesh: InstanceType<typeof Mesh>, mirrored: boolean) {
  const { geometry } = mesh
  const bent = mesh.isSkinnedMesh || mesh.morphTargetInfluences !== undefined
  if (!bent && !mirrored) return geometry
  const shape = geometry.clone()
  const { count } = geometry.attributes.position
  // Those of a compressed file may have no sign.
  const points = new Float32Array(count * 3)
  const point = new Vector3()
  for (let at = 0; at < count; at++) mesh.getVertexPosition(at, point).toArray(points, at * 3)
  shape.setAttribute('position', new BufferAttribute(points, 3))
  shape.morphAttributes = {}
  if (bent) shape.computeVertexNormals()
  return mirrored ? turnedRound(shape.applyMatrix4(FLIP)) : shape
}

/** Has the corners of each triangle follow each other the other way. */
function turnedRound(shape: InstanceType<typeof BufferGeometry>) {
  const { index } = shape
  const { count } = index ?? shape.attributes.position
  const corners = Uint32Array.from({ length: count - (count % 3) }, (_, at) => {
    const place = at + (at % 3 === 0 ? 0 : 3 - 2 * (at % 3))
    return index ? index.getX(place) : place
  })
  return shape.setIndex(new BufferAttribute(corners, 1))
}
