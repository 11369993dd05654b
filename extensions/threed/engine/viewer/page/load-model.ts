import { Mesh, type Object3D } from 'three'
import { MeshoptDecoder } from 'three/addons/libs/meshopt_decoder.module.js'
import { DRACOLoader } from 'three/addons/loaders/DRACOLoader.js'
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js'
import { partsOf } from '../../glb/parts-of.ts'
import type { ModelPart } from '../../types/glb.ts'

/** Both files of the decoder, as addresses that hold them. */
declare const DRACO_DECODER: { js: string; wasm: string }

export interface LoadedModel {
  /** All of it, in the space that laid pictures are told in. */
  scene: InstanceType<typeof Object3D>
  parts: ModelPart[]
  /** Its meshes; each wears one part. */
  meshes: PartMesh[]
}

export interface PartMesh {
  mesh: InstanceType<typeof Mesh>
  /** The part’s index; none where the file gives it no material. */
  part?: number
}

/** Loads a GLB, also a compressed one. */
export async function loadModel(address: string): Promise<LoadedModel> {
  const file = await fileAt(address)
  const draco = new DRACOLoader().setDecoderPath(DRACO_DECODER)
  const loader = new GLTFLoader().setDRACOLoader(draco).setMeshoptDecoder(MeshoptDecoder)
  try {
    const { scene, parser } = await loader.parseAsync(file, '')
    if (!scene) throw new Error('its file shows nothing')
    const meshes: PartMesh[] = []
    scene.traverse((mesh: InstanceType<typeof Object3D>) => {
      if (!(mesh instanceof Mesh)) return
      meshes.push({ mesh, part: parser.associations.get(mesh.material)?.materials })
    })
    return { scene, parts: partsOf(parser.json), meshes }
  } finally {
    draco.dispose()
  }
}

/** `fetch` refuses the file that lies beside a painted page. */
function fileAt(address: string): Promise<ArrayBuffer> {
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open('GET', address)
    request.responseType = 'arraybuffer'
    request.onload = () => {
      // What comes from a disk has no status.
      if (request.status === 200 || request.status === 0) resolve(request.response)
      else reject(new Error(`its file didn’t come (${request.status})`))
    }
    request.onerror = () => reject(new Error('its file didn’t come'))
    request.send()
  })
}
