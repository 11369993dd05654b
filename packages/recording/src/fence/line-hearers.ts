import type { LineHearer } from '#packages/engine'

/** Those who listen to a program. One that throws still hears the next line, as do the others. */
export function lineHearers() {
  const hearers: LineHearer[] = []
  return {
    add: (hearer: LineHearer) => void hearers.push(hearer),
    tell(line: string, fromError: boolean) {
      for (const hearer of hearers) {
        try {
          hearer(line, fromError)
        } catch (error) {
          console.error('flow: a hearer of a program failed:', error)
        }
      }
    },
  }
}
