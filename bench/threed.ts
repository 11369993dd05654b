import { MeshoptSimplifier } from 'three/addons/libs/meshopt_simplifier.module.js'
import { engine, inEngine } from '#packages/engine'
import {
  addAccessor,
  addView,
  boundsOf,
  FLOAT,
  INDICES,
  UNSIGNED_INT,
  type Values,
  VERTICES,
} from '../extensions/threed/engine/glb/accessors.ts'
import { lighter } from '../extensions/threed/engine/glb/lighter.ts'
import { readGlb } from '../extensions/threed/engine/glb/read-glb.ts'
import { repack } from '../extensions/threed/engine/glb/repack.ts'
import { writeGlb } from '../extensions/threed/engine/glb/write-glb.ts'
import { changeModel, newModel } from '../extensions/threed/engine/models/records.ts'
import { threed } from '../extensions/threed/engine/models/threed.ts'
import type { GlbDocument } from '../extensions/threed/engine/types/glb.ts'
import type { ModelVersion } from '../extensions/threed/engine/types/model.ts'
import { homeOf } from '../extensions/threed/engine/views/home-of.ts'
import { scratchHome } from '../tests/scratch-home.ts'

/*
 * What changing a large model costs. A lighter version is to take at most four times what the
 * simplifier takes by itself, and to hold up nobody else: its longest gap in the loop stands beside that
 * of a loop with nothing to do. Reading and writing 100 MB are to take at most three times a copy. And
 * the list of 1,000 models is to take at most three times reading their rows.
 */

const SIDE = 500
const TRIANGLES = 2 * SIDE * SIDE
const ROUNDS = 5
const MODELS = 1000

const { points, corners } = hills()
const { glb } = modelOf(0)
await MeshoptSimplifier.ready
// Once, as each thread has it: at its first run it is slower than ever after.
const start = performance.now()
MeshoptSimplifier.simplify(corners, points, 3, (3 * TRIANGLES) / 2, 1, [])
const floorMs = performance.now() - start
await lighter(glb, TRIANGLES / 2)

const whole = await middle(() => lighter(glb, TRIANGLES / 2))
console.log(
  `${TRIANGLES} triangles to half: ${whole.ms.toFixed(0)} ms, ${(whole.ms / floorMs).toFixed(1)} times the simplifier`,
)
const idle = await middle(() => new Promise((resolve) => setTimeout(resolve, whole.ms)))
console.log(
  `  the loop waits ${whole.gap.toFixed(0)} ms at most, and ${idle.gap.toFixed(0)} ms with nothing to do`,
)

const large = modelOf(100_000_000)
const copy = await middle(() => Buffer.allocUnsafeSlow(large.glb.length).set(large.glb))
for (const [what, work] of [
  ['read', () => readGlb(large.glb)],
  ['written', () => writeGlb(large.document)],
] as const) {
  const { ms } = await middle(work)
  console.log(`100 MB ${what}: ${ms.toFixed(0)} ms, ${(ms / copy.ms).toFixed(1)} times a copy`)
}

const e = engine({ home: scratchHome(), quiet: true, env: {} })
await inEngine(e, async () => {
  for (let n = 1; n <= MODELS; n++) addModel(`Chair ${n}`)
  // It looks for each model’s picture once.
  await homeOf()
  const rows = await middle(() => threed().rows.all())
  const home = await middle(homeOf)
  console.log(
    `the list of ${MODELS} models: ${home.ms.toFixed(1)} ms, ${(home.ms / rows.ms).toFixed(1)} times their records`,
  )
})
e.close()

/** The middle of some rounds: how long they took, and their longest gap in the loop. */
async function middle(work: () => unknown) {
  const times: number[] = []
  const gaps: number[] = []
  for (let round = 0; round < ROUNDS; round++) {
    let [last, longest, isGoing] = [performance.now(), 0, true]
    const look = () => {
      const now = performance.now()
      longest = Math.max(longest, now - last)
      last = now
      if (isGoing) setImmediate(look)
    }
    setImmediate(look)
    const start = performance.now()
    await work()
    times.push(performance.now() - start)
    isGoing = false
    gaps.push(longest)
  }
  return { ms: median(times), gap: median(gaps) }
}

function median(numbers: number[]) {
  return numbers.toSorted((a, b) => a - b)[ROUNDS >> 1] ?? Number.NaN
}

function hills() {
  const places: number[] = []
  const triangles: number[] = []
  for (let x = 0; x <= SIDE; x++) {
    for (let z = 0; z <= SIDE; z++) {
      places.push(x, 9 * Math.sin(x / 31) * Math.cos(z / 23), z)
      if (x === SIDE || z === SIDE) continue
      const corner = x * (SIDE + 1) + z
      const next = corner + SIDE + 1
      triangles.push(corner, corner + 1, next, next, corner + 1, next + 1)
    }
  }
  return { points: Float32Array.from(places), corners: Uint32Array.from(triangles) }
}

/** The hills with a picture of so many bytes. */
function modelOf(picture: number) {
  const draft: GlbDocument = { json: { asset: { version: '2.0' } }, bin: new Uint8Array() }
  const vectors = (values: Values) => {
    const accessor = { componentType: FLOAT, type: 'VEC3', count: values.length / 3 }
    return addAccessor(draft, { ...accessor, ...boundsOf(values, 3) }, values, VERTICES)
  }
  const list = { componentType: UNSIGNED_INT, type: 'SCALAR', count: corners.length }
  const primitive = {
    attributes: { POSITION: vectors(points), NORMAL: vectors(points) },
    indices: addAccessor(draft, list, corners, INDICES),
  }
  draft.json.meshes = [{ primitives: [primitive] }]
  draft.json.images = [{ bufferView: addView(draft, new Uint8Array(picture)) }]
  const document = repack(draft)
  return { document, glb: writeGlb(document) }
}

function addModel(name: string) {
  const { id } = newModel({ name, from: { kind: 'words', words: 'a chair' } })
  const first: ModelVersion = {
    n: 1,
    at: 1,
    from: 'words',
    way: 'From words',
    by: 'TRELLIS.2',
    tier: 'quick',
    cost: 0.06,
    triangles: TRIANGLES,
  }
  const changed: ModelVersion = { ...first, n: 2, by: 'By hand', change: 'hand', of: 1 }
  changeModel(id, () => ({ state: 'ready', current: 2, versions: [first, changed], cost: 0.06 }))
}
