import { convertState } from '../state/convert-state.ts'
import { patchConversion, working } from './records.ts'

const OPEN = ['working', 'waiting']

/** Marks as stopped what an engine left working or waiting whose run is over. */
export function stopStale() {
  const { runs } = convertState().e
  for (const { id, run } of working()) {
    if (OPEN.includes(runs.get(run)?.state ?? '')) continue
    patchConversion(id, { state: 'stopped', now: undefined, progress: undefined })
  }
}
