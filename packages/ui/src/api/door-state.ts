/**
 * `silent`: the engine doesn’t answer, and is asked again. `closed`: there is no token, or it was
 * refused.
 */
export type DoorState = 'open' | 'silent' | 'closed'

export function useDoorState(): DoorState {
  return 'open'
}

/** Takes the token that the person typed. */
export function enterToken(token: string) {
  sessionStorage.setItem('token', token)
  location.reload()
}
