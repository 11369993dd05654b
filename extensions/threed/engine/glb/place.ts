import type { GlbDocument, GltfJson, PlacedPicture } from '../types/glb.ts'
import { addAccessor, addView, boundsOf, FLOAT, VERTICES } from './accessors.ts'

/** Numbers of WebGL: smooth between pixels, and no repeating past the edge. */
const SAMPLER = { magFilter: 9729, minFilter: 9987, wrapS: 33_071, wrapT: 33_071 }

/** Lays a picture on the surface, as a mesh of its own; `n` is its place among such pictures. */
export function place(document: GlbDocument, picture: PlacedPicture, n: number) {
  const { json } = document
  const { png, positions, normals, uvs, name = `Picture ${n}` } = picture
  const count = positions.length / 3
  const image = { bufferView: addView(document, png), mimeType: 'image/png', name }
  const texture = { source: add(json, 'images', image), sampler: add(json, 'samplers', SAMPLER) }
  const material = add(json, 'materials', {
    name,
    alphaMode: 'BLEND',
    doubleSided: false,
    pbrMetallicRoughness: {
      baseColorTexture: { index: add(json, 'textures', texture) },
      baseColorFactor: [1, 1, 1, 1],
      metallicFactor: 0,
      roughnessFactor: 0.55,
    },
    extras: { placed: true },
  })
  const points = { componentType: FLOAT, type: 'VEC3', count }
  const attributes = {
    POSITION: addAccessor(document, { ...points, ...boundsOf(positions, 3) }, positions, VERTICES),
    NORMAL: addAccessor(document, points, normals, VERTICES),
    TEXCOORD_0: addAccessor(document, { ...points, type: 'VEC2' }, uvs, VERTICES),
  }
  const mesh = add(json, 'meshes', { name, primitives: [{ attributes, material }] })
  showNode(json, add(json, 'nodes', { name, mesh }))
}

type ListName = 'images' | 'samplers' | 'textures' | 'materials' | 'meshes' | 'nodes'

/** The new item’s index. */
function add<Name extends ListName>(
  json: GltfJson,
  name: Name,
  item: NonNullable<GltfJson[Name]>[number],
): number {
  const items: unknown[] = json[name] ?? []
  Object.assign(json, { [name]: items })
  return items.push(item) - 1
}

function showNode(json: GltfJson, node: number) {
  const scene = json.scenes?.[json.scene ?? 0]
  if (scene) {
    scene.nodes = [...(scene.nodes ?? []), node]
    return
  }
  json.scenes = [{ nodes: [node] }]
  json.scene = 0
}
