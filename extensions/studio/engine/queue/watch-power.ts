import { perEngine } from '#packages/engine'
import { platformWords } from '#packages/os'
import { studio } from '../state/studio.ts'
import { POWER_EVERY } from '../types/numbers.ts'
import { fixedReading, powerReading, setPowerReading } from './policy.ts'
import { parsePower, readPower } from './read-power.ts'

const underWay = perEngine((): { reading?: Promise<void> } => ({}))

/** Reads how the Mac is, at once and then while there is work. */
export function watchPower(busy: () => boolean) {
  if (!isRead()) return
  const { e } = studio()
  const read = () => updatePower()
  e.after(0, 'studio: reading the power', read)
  e.every(POWER_EVERY, 'studio: reading the power', () => (busy() ? read() : undefined))
}

/** Has a reading that is too old taken again. */
export async function freshPower() {
  const reading = powerReading()
  if (reading && isRead() && studio().e.store.now() - reading.at > POWER_EVERY) await updatePower()
}

/** One at a time, for all who ask. */
async function updatePower() {
  const state = underWay()
  state.reading ??= takeReading().finally(() => {
    state.reading = undefined
  })
  await state.reading
}

async function takeReading() {
  const { e, closed } = studio()
  const output = await readPower(e.programs.exec)
  if (!closed.aborted) setPowerReading(parsePower(output, e.store.now()))
}

function isRead(): boolean {
  return platformWords().system === 'mac' && !fixedReading()
}
