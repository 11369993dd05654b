import { membersNotHereYet } from '../not-here-yet.ts'
import type { ConnectCode, ConnectCore, SignIns } from '../types.ts'

/** What a service’s sheet in Settings shows of its ways. */
export function sheets(_core: ConnectCore, _signIns: SignIns): Pick<ConnectCode, 'ways' | 'howTo'> {
  return membersNotHereYet('sheets')
}
