import type { Thing, UseAnswer } from '#packages/contracts'

/** "Convert…" on something of another app. */
export function takeThing({ id, app, title }: Thing): UseAnswer {
  if (app !== 'studio') return { said: 'Convert takes files from your Library.' }
  return {
    said: `Ready to convert ${title}`,
    open: `#/convert/from/${encodeURIComponent(id)}`,
  }
}
