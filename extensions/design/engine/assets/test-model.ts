/** A GLB of one red, textured square that faces the front, for a test. */
export function testModel(texture: Uint8Array): Buffer {
  const corners = new Float32Array([-1, -1, 0, 1, -1, 0, 1, 1, 0, -1, 1, 0])
  const places = new Float32Array([0, 1, 1, 1, 1, 0, 0, 0])
  const faces = new Uint16Array([0, 1, 2, 0, 2, 3])
  const pieces = [corners, places, faces, texture].map((piece) =>
    padded(Buffer.from(piece.buffer, piece.byteOffset, piece.byteLength), 0),
  )
  let byteOffset = 0
  const bufferViews = pieces.map(({ length: byteLength }) => {
    const view = { buffer: 0, byteOffset, byteLength }
    byteOffset += byteLength
    return view
  })
  const json = {
    asset: { version: '2.0' },
    scene: 0,
    scenes: [{ nodes: [0] }],
    nodes: [{ mesh: 0, translation: [40, 0, 0] }],
    meshes: [
      {
        primitives: [{ attributes: { POSITION: 0, TEXCOORD_0: 1 }, indices: 2, material: 0 }],
      },
    ],
    materials: [
      {
        doubleSided: true,
        emissiveFactor: [1, 1, 1],
        emissiveTexture: { index: 0 },
        pbrMetallicRoughness: { baseColorFactor: [0, 0, 0, 1], metallicFactor: 0 },
      },
    ],
    textures: [{ source: 0 }],
    images: [{ bufferView: 3, mimeType: 'image/png' }],
    accessors: [
      {
        bufferView: 0,
        componentType: 5126,
        count: 4,
        type: 'VEC3',
        min: [-1, -1, 0],
        max: [1, 1, 0],
      },
      { bufferView: 1, componentType: 5126, count: 4, type: 'VEC2' },
      { bufferView: 2, componentType: 5123, count: 6, type: 'SCALAR' },
    ],
    bufferViews,
    buffers: [{ byteLength: byteOffset }],
  }
  const chunks = [
    chunk('JSON', padded(Buffer.from(JSON.stringify(json)), 0x20)),
    chunk('BIN\0', Buffer.concat(pieces)),
  ]
  const head = Buffer.from('glTF\x02\0\0\0\0\0\0\0', 'latin1')
  const model = Buffer.concat([head, ...chunks])
  model.writeUInt32LE(model.length, 8)
  return model
}

function chunk(type: string, content: Buffer) {
  const head = Buffer.alloc(8)
  head.writeUInt32LE(content.length)
  head.write(type, 4, 'latin1')
  return Buffer.concat([head, content])
}

function padded(bytes: Buffer, fill: number) {
  return Buffer.concat([bytes, Buffer.alloc(-bytes.length & 3, fill)])
}
