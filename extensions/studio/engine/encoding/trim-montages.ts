import { changed, studio } from '../state/studio.ts'

/** Seconds that a clip must at least keep. */
const SHORTEST = 0.1

/** Takes out of all montages what an item no longer has, now that it is so long. */
export function trimMontages(item: string, seconds: number) {
  const { e, montages } = studio()
  for (const montage of montages.all()) {
    if (!montage.clips.some((clip) => clip.item === item)) continue
    const clips = montage.clips
      .filter((clip) => clip.item !== item || clip.in < seconds - SHORTEST)
      .map((clip) => (clip.item === item ? { ...clip, out: Math.min(clip.out, seconds) } : clip))
    montages.put({ ...montage, clips, updated: e.store.now() })
    changed('montages', montage.id)
  }
}
