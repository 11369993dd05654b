import { Net } from '#packages/store/light.ts'
import { asksGhLogin, checkGh } from '../fence/check-gh.ts'
import { fenceRecording, refuseOutside } from '../fence/fence-recording.ts'
import { readCalls } from '../folder/flow-files.ts'
import { homeRuns } from '../folder/home-runs.ts'
import { Player } from '../play/player.ts'
import type { RecordedCall } from '../types/index.ts'
import type { FlowStart, ModeFlow } from './flow-start.ts'
import { NO_SQL } from './no-sql.ts'

/** Nothing of the world but what the folder holds. */
export async function replayFlow(start: FlowStart): Promise<ModeFlow> {
  const { setting, home, seams, keys, busy, accounts, fence } = start
  const { dir } = setting
  const player = new Player({
    dir,
    home,
    get secrets() {
      return keys.secrets
    },
    runs: await homeRuns(dir),
  })
  const calls = readCalls(dir)
  refuseOutside(fenceRecording(dir, accounts, calls))

  player.start(seams)
  const programs = fence(player.programs, true)
  try {
    if (calls.some(asksGhLogin)) await checkGh(programs, accounts)
  } catch (error) {
    player.stop({ quiet: true })
    throw error
  }
  Net.use(busy.fetch(player.fetch))
  return {
    engine: { programs: busy.programs(programs), sleep: player.sleep },
    connect: { ...NO_SQL, open() {}, gog: calls.some(runsGog) ? 'gog' : null },
    stop() {
      const { misses, unplayed, again } = player.stop({ quiet: true })
      return {
        flow: player.head.flow,
        misses: misses.map(({ message }) => message),
        unplayed: unplayed.length,
        again,
      }
    },
  }
}

function runsGog({ seam, who }: RecordedCall): boolean {
  return (seam === 'exec' || seam === 'spawn') && who === 'gog'
}
