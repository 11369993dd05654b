/** A glTF 2.0 file in memory. Changes edit `json` in place; what they don’t touch is written back. */
export interface GlbDocument {
  json: GltfJson
  bin: Uint8Array
}

/** The members that 3D reads and writes. */
export interface GltfJson {
  asset?: { version: string; generator?: string }
  scene?: number
  scenes?: { nodes?: number[] }[]
  nodes?: GltfNode[]
  meshes?: { name?: string; primitives: GltfPrimitive[] }[]
  materials?: GltfMaterial[]
  textures?: { source?: number; sampler?: number }[]
  images?: { bufferView?: number; mimeType?: string; name?: string; uri?: string }[]
  samplers?: Record<string, number>[]
  accessors?: GltfAccessor[]
  bufferViews?: GltfView[]
  buffers?: { byteLength: number; uri?: string }[]
  skins?: { inverseBindMatrices?: number; [more: string]: unknown }[]
  animations?: { samplers: { input: number; output: number }[]; [more: string]: unknown }[]
  extensionsUsed?: string[]
  extensionsRequired?: string[]
  [more: string]: unknown
}

export interface GltfNode {
  name?: string
  mesh?: number
  children?: number[]
  matrix?: number[]
  translation?: number[]
  rotation?: number[]
  scale?: number[]
  extensions?: Record<string, unknown>
  [more: string]: unknown
}

export interface GltfPrimitive {
  attributes: Record<string, number>
  indices?: number
  material?: number
  /** Triangles (4) when absent. */
  mode?: number
  targets?: Record<string, number>[]
  [more: string]: unknown
}

export interface GltfMaterial {
  name?: string
  pbrMetallicRoughness?: {
    baseColorFactor?: number[]
    baseColorTexture?: { index: number }
    metallicFactor?: number
    roughnessFactor?: number
    [more: string]: unknown
  }
  emissiveFactor?: number[]
  extensions?: Record<string, unknown>
  extras?: Record<string, unknown>
  [more: string]: unknown
}

export interface GltfAccessor {
  bufferView?: number
  byteOffset?: number
  componentType: number
  count: number
  type: string
  normalized?: boolean
  min?: number[]
  max?: number[]
  sparse?: {
    count: number
    indices: { bufferView: number; byteOffset?: number; componentType: number }
    values: { bufferView: number; byteOffset?: number }
  }
  /** Bytes that wait for the binary to be made anew, and what they are for. Never in a file. */
  __data?: Uint8Array
  __target?: number
  [more: string]: unknown
}

export interface GltfView {
  buffer: number
  byteOffset?: number
  byteLength: number
  byteStride?: number
  target?: number
  __data?: Uint8Array
  [more: string]: unknown
}

/** One material of a model, as people see it. Factors run from 0 to 1. */
export interface ModelPart {
  index: number
  name: string
  /** "#rrggbb". */
  color: string
  metal: number
  rough: number
  clearcoat: number
  glow: number
  textured: boolean
  /** A picture that was laid on the surface. */
  placed?: true
}

/** A picture on the surface: triangles of three points each, in the scene’s space. */
export interface PlacedPicture {
  png: Uint8Array
  positions: Float32Array
  normals: Float32Array
  uvs: Float32Array
  on?: string
  name?: string
}

export interface ChangedParts {
  glb: Buffer
  line: string
  /** Empty when nothing changed. */
  changed: string[]
}

export interface LighterModel {
  glb: Buffer
  /** Triangles. */
  before: number
  after: number
}
