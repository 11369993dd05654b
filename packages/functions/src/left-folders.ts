import type { Store } from '#packages/store'

const DAY = 24 * 60 * 60 * 1000

/**
 * The scratch folders of reads on their own. Whoever called one still looks at the pictures that
 * its answer names, so a folder stays for a day after it; what the engine leaves behind when it
 * ends is swept at its next start.
 */
export function leftFolders({ temp, now }: Pick<Store, 'temp' | 'now'>) {
  const leftAt = new Map<string, number>()

  return function leave(folder: string) {
    leftAt.set(folder, now())
    for (const [old, at] of leftAt) {
      if (now() - at < DAY) return
      temp.drop(old)
      leftAt.delete(old)
    }
  }
}
