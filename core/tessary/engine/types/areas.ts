import type { Frame, PairNews } from '#packages/contracts'
import type { ChainLink, DevicePublic, GroupChange } from '#packages/contracts/tessary-crypto.ts'
import type { Door } from '#packages/engine'
import type { TalkEntry } from './chats.ts'
import type { Sender } from './devices.ts'
import type { FeatureState } from './feature-state.ts'
import type { Friend, Invite } from './friends.ts'
import type { ClashingMember } from './groups.ts'

/**
 * What areas call of each other in circles, which imports can’t go. Exactly one area answers each;
 * while none does, it does nothing. What no circle needs is imported as usual.
 */
export interface Answers {
  /** Takes one message that the relay sent on the link. */
  down(message: unknown): Promise<void> | void
  pairNews(news: PairNews): Promise<void> | void
  /** A frame of someone who isn’t one of the person’s own devices. */
  friendFrame(frame: Frame, again: boolean): Promise<void> | void
  /** A friend added, ended or changed on another device of the person’s. */
  addedBy(from: Sender, body: unknown): Promise<void> | void
  messageIn(from: Sender, frame: Frame, body: unknown): Promise<void> | void
  receiptIn(from: Sender, body: unknown): Promise<void> | void
  groupFrame(from: Sender, body: unknown): Promise<void> | void
  backupIn(from: Sender, body: unknown): Promise<void> | void
  /** The frame of that number was lost on its way, or while it waited to go. */
  droppedFrame(number: number): void
  /** The relay dropped a frame to that device, since it is off. */
  answersOff(device: string): void
  /** Sends again what chats owe that device. */
  resend(device: string): void
  /** Hands over the backup key that is owed: to that computer, or to all. */
  backupOwed(device?: string): Promise<void> | void
  /** Sends people and chats on to another computer of the person’s. */
  carryOn(device: string): Promise<void> | void
  /** Shows the window what passed over the link. */
  tell(entry: TalkEntry): void
  /** What friends, chats and groups bring up to date once the link is open; friends go first. */
  friendsUp(): Promise<void> | void
  chatsUp(): Promise<void> | void
  groupsUp(): Promise<void> | void
  /** Whether there is a knock to or from that person, for a tab that names it. */
  hasKnock(handle: string): boolean
  /** Puts somebody who accepted an invite into its group, which is made first when it has no id. */
  intoGroup(
    group: NonNullable<Invite['group']>,
    friend: Friend,
  ): Promise<string | undefined> | string | undefined
  /** Asks that device to let this person into a group that a friend put them in. */
  askInto(group: string, device: DevicePublic): void
  /** A device of that friend’s was heard. */
  groupsHeard(handle: string, device: DevicePublic): void
  /** The group member of that device whose keys aren’t those held here for their handle. */
  clashOfDevice(device: string): ClashingMember | undefined
  /** One of the person’s own friends is held no more: groups may hold them again as a member. */
  revouch(): void
  /** A group that this person is in: its newest change, and what it is called. */
  groupIn(id: string): { head: GroupChange; title: string } | undefined
  /** Removes the chat with a friend, and what waits for their devices. */
  dropChat(handle: string): void
  /** Forgets the copies owed to devices that are gone. */
  letGoCopies(devices: readonly string[]): void
  /** Whether another device took this one off the list, asked when the relay refuses the link. */
  checkRemoved(): Promise<boolean> | boolean
  /** Makes the backup’s key when there is none yet; false while nothing makes backups. */
  backupKey(): Promise<boolean> | boolean
}

/** The fields of what GET /tessary answers, in their order. */
export const VIEW_FIELDS = [
  'handle',
  'device',
  'phones',
  'macs',
  'pairing',
  'joining',
  'awake',
  'connected',
  'origin',
  'chain',
  'friends',
  'invites',
  'profile',
  'knocks',
  'chats',
  'receipts',
  'groups',
  'backup',
  'key',
  'leave',
  'deleted',
  'recovery',
  'removed',
  'clock',
  'came',
] as const
export type ViewFields = Partial<Record<(typeof VIEW_FIELDS)[number], unknown>>

/** One area of the app. Each has a folder, and in its `area.ts` says what it takes part in. */
export interface Area {
  answers?: {
    [Name in keyof Answers]?: (
      n: FeatureState,
      ...given: Parameters<Answers[Name]>
    ) => ReturnType<Answers[Name]>
  }
  routes?(door: Door, n: FeatureState): void
  /** Gives what undoes it at the stop. */
  start?(n: FeatureState): (() => void) | undefined
  /** Takes up again what was under way, once every area has started. */
  resume?(n: FeatureState): void
  /** Whether it has something for which the link must be up. */
  needsLink?(n: FeatureState): boolean
  /** A device that was off, or wasn’t heard since the link opened, is there again. */
  cameOn?(n: FeatureState, device: string): void
  /** The person’s device list has another head. */
  listMoved?(n: FeatureState, before: ChainLink | undefined, after: ChainLink): void
  /** This computer signed in another one, which is owed what only this home has. */
  signedIn?(n: FeatureState, computer: DevicePublic): Promise<void> | void
  /** The devices of other people which must hear that the person’s handle ends. */
  endingFor?(n: FeatureState): readonly DevicePublic[]
  /** Parts from other people, before the person’s handle ends. */
  partFrom?(n: FeatureState): Promise<void>
  /** Its fields of the view. */
  view?(n: FeatureState): ViewFields
  /**
   * Forgets all that it keeps for the handle, in memory and in files. The last area goes first, so
   * that those which others rest on are there until the end.
   */
  forget?(n: FeatureState): Promise<void> | void
}

/** What every area answers, joined together for one engine. */
export interface On extends Answers {
  needsLink(): boolean
  cameOn(device: string): void
  listMoved(before: ChainLink | undefined, after: ChainLink): void
  signedIn(computer: DevicePublic): void
  endingFor(): DevicePublic[]
  partFrom(): Promise<void>
  view(): ViewFields
  forget(): Promise<void>
}
