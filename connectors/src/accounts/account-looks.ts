import { notHereYet } from '../not-here-yet.ts'
import type { AccountLooks, ConnectCode, ConnectCore, SignIns } from '../types.ts'

export function accountLooks(
  _core: ConnectCore,
  _signIns: SignIns,
  _keyOf: ConnectCode['keyOf'],
): AccountLooks {
  return notHereYet('accountLooks')
}
