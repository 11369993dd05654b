import { isPlot } from '../../ui/water/flat.ts'
import { isFree, nextPlot, plotBeside } from '../../ui/water/plots.ts'
import type { Friend, Invite } from '../types/friends.ts'

/**
 * Whether a friend’s island is on the water: of one’s own friends, not of people known from a
 * group alone. Whoever left keeps theirs until the person has seen that they did.
 */
export function onWater({ vouched, state, ended, left }: Friend): boolean {
  if (vouched !== undefined) return false
  return state !== 'ended' || (ended === 'left' && !left?.gone)
}

/** The plots of the friends on the water, but for that one. */
export function plotsTaken(friends: readonly Friend[], except?: string): number[] {
  return friends
    .filter((friend) => friend.handle !== except && onWater(friend))
    .map(({ plot }) => plot)
    .filter(isPlot)
}

/** A free plot for a friend, given all other records. */
export function freePlot(others: readonly Friend[], invites: readonly Invite[]): number {
  return nextPlot([...plotsTaken(others), ...waitingOf(others, invites).values()])
}

/** By the id of each open invite made from a plot: the plot kept for whoever accepts it next. */
export function waitingOf(
  friends: readonly Friend[],
  invites: readonly Invite[],
): Map<string, number> {
  const takenPlots = plotsTaken(friends)
  const waiting = new Map<string, number>()
  for (const { id, state, plot } of invites) {
    if (state !== 'open' || !isPlot(plot)) continue
    const landing = landingOf(takenPlots, plot)
    waiting.set(id, landing)
    takenPlots.push(landing)
  }
  return waiting
}

/** Where the island of somebody who accepts an invite comes: on its spot, or beside it. */
export function landingOf(taken: readonly number[], spot?: number): number {
  if (!isPlot(spot)) return nextPlot(taken)
  return isFree(spot, taken) ? spot : plotBeside(taken, [spot])
}

/** What an invite’s acceptors come near: where it was made from, else the first of them. */
export function spotOf(invite: Invite, friends: readonly Friend[]): number | undefined {
  if (isPlot(invite.plot)) return invite.plot
  const byHandle = new Map(friends.filter(onWater).map((friend) => [friend.handle, friend.plot]))
  return invite.by.map(({ handle }) => byHandle.get(handle)).find(isPlot)
}
