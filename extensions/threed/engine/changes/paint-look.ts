import type { FunctionContext } from '#packages/contracts'
import { plyOf } from '../glb/ply-of.ts'
import { endBadly } from '../make/end-badly.ts'
import { keyForMake } from '../make/key-for-make.ts'
import { landModel } from '../make/land-model.ts'
import { lookLanding } from '../make/look-landing.ts'
import { noteTask } from '../make/note-task.ts'
import { stagesOf } from '../make/stages-of.ts'
import { NotServed } from '../makers/errors.ts'
import { makeModel } from '../makers/make-model.ts'
import { REPAINT } from '../makers/makers.ts'
import { storeModel, unstoreModel } from '../makers/store-model.ts'
import { mustModel } from '../models/records.ts'
import { threed } from '../models/threed.ts'
import { wayOf } from '../models/words.ts'
import type { StageKit } from '../types/make.ts'
import type { ModelMaking } from '../types/model.ts'

interface LookToPaint {
  id: string
  /** The shape that is painted. */
  glb: Uint8Array
  /** As a data address. */
  photo: string
  making: ModelMaking
}

/** The stages of a new look, from the shape’s upload to the landing. */
export async function paintLook(ctx: FunctionContext, look: LookToPaint, signal: AbortSignal) {
  const { id, making } = look
  const { task, v, started: t0 } = making
  const kit = stagesOf(ctx, { id, task, signal })
  try {
    const glb = await painted(look, kit)
    const by = REPAINT.name
    const from = wayOf(mustModel(id).from)
    await landModel(ctx, { id, task, v, t0, glb, by, from, kit, ...lookLanding(making) })
  } catch (thrown) {
    const error = thrown instanceof NotServed ? new Error(thrown.reason) : thrown
    endBadly(ctx, { id, task, fresh: false, signal, spent: kit.spent(), error })
  }
}

async function painted({ id, glb, photo }: LookToPaint, { signal, timed }: StageKit) {
  const key = await keyForMake()
  const stored = await timed('upload', 'Sent the model’s shape to Runware', async () =>
    storeModel(key, await plyOf(glb), signal),
  )
  try {
    const model = await timed(
      'model',
      `Painted it again from the photo (${REPAINT.name})`,
      () =>
        makeModel(
          key,
          { images: [photo], mesh: stored },
          { signal, maker: REPAINT, onTask: (uuid) => noteTask(id, { uuid, stored }) },
        ),
      ({ cost }) => cost,
    )
    return model.glb
  } finally {
    // At the engine’s close Runware still works with it; the next start takes it back.
    if (!threed().closed.aborted) void unstoreModel(key, stored)
  }
}
