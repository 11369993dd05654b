import type { OnStage, Stage, StageHandle, StageWorker } from './types.ts'

const MOST_STAGES = 200

/** A run’s id is unique in the process, whichever engine it belongs to. */
const STAGES = new Map<string, Stage>()

/** A picture of a turn as it goes, for a screen to follow and others to look up by its run. */
export function stageFor(
  init: { agent: string; run: string; who: StageWorker; calls: { made: number } },
  onStage?: OnStage,
): StageHandle {
  const stage: Stage = { ...init, state: 'working', steps: [], made: [], cost: 0 }
  hold(stage)

  function merge(more: Record<string, unknown>) {
    stage.extra = { ...stage.extra, ...more }
  }
  function tell() {
    try {
      onStage?.(structuredClone(stage), { extra: merge })
    } catch {
      // Whoever listens can’t break the turn, nor make a failure of what a call did.
    }
  }

  return {
    stage,
    now(words) {
      stage.now = words
      tell()
    },
    next(words) {
      stage.next = words
      tell()
    },
    step(text, state = 'doing') {
      const step = { text, state }
      stage.steps.push(step)
      tell()
      return step
    },
    update(step, patch) {
      Object.assign(step, patch)
      tell()
    },
    made(ref) {
      if (!stage.made.some(({ id }) => id === ref.id)) stage.made.push(ref)
      tell()
    },
    cost(usd) {
      stage.cost += usd
      tell()
    },
    calls(made) {
      stage.calls = { made }
      tell()
    },
    extra(more) {
      merge(more)
      tell()
    },
    end(state, result, open) {
      stage.state = state
      delete stage.now
      delete stage.next
      if (result !== undefined) stage.result = result
      if (open !== undefined) stage.open = open
      tell()
    },
  }
}

/** The live one; the last 200 are held. */
export function stageOf(run: string): Stage | undefined {
  return STAGES.get(run)
}

function hold(stage: Stage) {
  STAGES.delete(stage.run)
  STAGES.set(stage.run, stage)
  const [first] = STAGES.keys()
  if (STAGES.size > MOST_STAGES && first !== undefined) STAGES.delete(first)
}
