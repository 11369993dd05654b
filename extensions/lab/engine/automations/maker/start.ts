import { maker as agent } from '../../../agent/automations/maker.ts'
import { lab } from '../../state/lab.ts'
import { maker } from './maker.ts'

/** Has the ends of jobs that its turns started reach the maker. */
export function startMaker() {
  lab().e.background.onWake(agent.name, (wake) => maker().wake(wake))
}
