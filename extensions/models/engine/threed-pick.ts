import { models } from './bound.ts'

type Pick = 'quick' | 'good' | 'best'

/**
 * Has the 3D app start its next model on a pick, by the id of its worker ("threed/good"); without
 * one on Quick. While the app isn’t there, there is nothing to start.
 */
export function rememberPick(worker: string) {
  keepTier((worker.replace('threed/', '') || 'quick') as Pick)
}

/** Takes a 3D model into use: where the window opens it, and the pick that it is. */
export function useIn3d(id: string): { open: string; tier?: Pick } | undefined {
  const facts = models().core.library.resolve(id)?.threed
  if (!facts) return undefined
  const { open, tier } = facts
  if (tier) keepTier(tier)
  return { open, ...(tier && { tier }) }
}

function keepTier(tier: Pick) {
  const { store } = models().e
  const declared = store.declared().find(({ id }) => id === 'threed')
  if (declared) store.open(declared).state.set('tier', tier)
}
