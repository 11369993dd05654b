import { membersNotHereYet } from '../not-here-yet.ts'
import type { ConnectCore, SignIns } from '../types.ts'

export function signIns(_core: ConnectCore): SignIns {
  return membersNotHereYet('signIns')
}
