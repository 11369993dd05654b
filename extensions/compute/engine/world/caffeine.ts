import type { Engine, LiveProgram } from '#packages/engine'
import type { ComputeWorld } from '../types/world.ts'

/** Keeps a Mac awake. The program ends by itself with this process. */
export function caffeine(
  { programs }: Pick<Engine, 'programs'>,
  { platform = process.platform, pid = process.pid } = {},
): ComputeWorld['awake'] {
  let holder: LiveProgram | undefined
  const can = platform === 'darwin'
  return {
    can,
    hold() {
      if (!can || holder) return
      const args = ['-i', '-s', '-w', String(pid)]
      const program = programs.spawn('/usr/bin/caffeinate', args, { plain: true })
      holder = program
      void program.done.then(() => {
        if (holder === program) holder = undefined
      })
    },
    letGo() {
      holder?.stop()
      holder = undefined
    },
  }
}
