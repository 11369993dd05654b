import { threed } from '../models/threed.ts'
import { cutOff } from './restart/cut-off.ts'
import { resume } from './restart/resume.ts'
import { tellLanded } from './restart/tell-landed.ts'

/** At the start: asks Runware again about each make that was cut off, and ends those it never had. */
export function pickUp() {
  const { e, rows, making: underWay } = threed()
  try {
    tellLanded()
  } catch (error) {
    e.log('threed: who waits for a model couldn’t be told that it is there', error)
  }
  for (const { id, making } of rows.all('state = ?', ['making'])) {
    if (underWay.has(id)) continue
    try {
      if (making?.uuid) resume(id, { ...making, uuid: making.uuid })
      else cutOff(id)
    } catch (error) {
      e.log(`threed: the make of ${id} couldn’t be picked up`, error)
    }
  }
}
