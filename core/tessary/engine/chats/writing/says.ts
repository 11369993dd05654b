import { isGroupId, missing } from '#packages/contracts'

export function noChat() {
  return missing('There is no such chat.')
}

/** It was there when somebody replied or reacted to it. */
export function notInChat() {
  return missing('That message isn’t in this chat any more.')
}

export function notHere() {
  return missing('That message isn’t on this device any more.')
}

/** A chat of others, for the log, which names nobody. */
export function kindOfChat(chat: string) {
  return isGroupId(chat) ? 'a group' : 'a friend'
}
