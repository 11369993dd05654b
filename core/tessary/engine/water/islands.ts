import type { FeatureState } from '../types/feature-state.ts'
import type { Friend, Invite } from '../types/friends.ts'

/** Whether a friend’s island is on the water. */
export function onWater(_friend: Friend): boolean {
  throw new Error('not here yet')
}

/** A free plot for a friend, given all other records. */
export function freePlot(_n: FeatureState, _others: readonly Friend[]): number {
  throw new Error('not here yet')
}

/** The plots of the friends on the water but that one. */
export function plotsTaken(
  _n: FeatureState,
  _except: string | undefined,
  _friends: readonly Friend[],
): number[] {
  throw new Error('not here yet')
}

/** By the id of each open invite made from a plot: where its next acceptor’s island comes. */
export function waitingOf(_n: FeatureState, _friends: readonly Friend[]): Map<string, number> {
  throw new Error('not here yet')
}

/** Where the island of somebody who accepts an invite comes, as near its spot as can be. */
export function landingOf(_taken: readonly number[], _spot?: number): number {
  throw new Error('not here yet')
}

/** The plot that an invite’s acceptors come near. */
export function spotOf(_invite: Invite, _friends: readonly Friend[]): number | undefined {
  throw new Error('not here yet')
}
