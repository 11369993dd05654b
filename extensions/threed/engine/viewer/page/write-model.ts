import { Group, type Mesh, type Object3D } from 'three'
import { STLExporter } from 'three/addons/exporters/STLExporter.js'
import { USDZExporter } from 'three/addons/exporters/USDZExporter.js'
import type { ModelViewer } from '#packages/parts/src/threed/viewer.ts'
import { plainModel } from './plain-model.ts'
import { objOf } from './write-obj.ts'

type Model = InstanceType<typeof Object3D>

/** A model alone, without what it stands on or how it is turned, as a file; empty where it has no surface. */
export async function writeModel(
  model: Model,
  format: Parameters<ModelViewer['convert']>[0],
): Promise<Blob> {
  const plain = plainModel(model)
  if (plain.children.length === 0) return new Blob()
  if (format === 'obj') return new Blob(objOf(plain))
  if (format === 'stl') return new Blob([stlOf(plain)])
  giveNormals(plain)
  const options = { quickLookCompatible: true, maxTextureSize: 2048 }
  return new Blob([await new USDZExporter().parseAsync(plain, options)])
}

/** Printers take Z for up. */
function stlOf(model: Model): DataView<ArrayBuffer> {
  const upright = new Group()
  upright.rotation.x = Math.PI / 2
  upright.add(model)
  upright.updateMatrixWorld(true)
  return new STLExporter().parse(upright, { binary: true })
}

/** A shape without normals is flat between its edges, which a USDZ has to say. */
function giveNormals(plain: Model) {
  for (const mesh of plain.children as InstanceType<typeof Mesh>[]) {
    if (mesh.geometry.attributes.normal) continue
    if (mesh.geometry.index) mesh.geometry = mesh.geometry.toNonIndexed()
    mesh.geometry.computeVertexNormals()
  }
}
