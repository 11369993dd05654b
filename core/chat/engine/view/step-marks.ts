import type { RunStep } from '#packages/contracts'

/** What whoever made a step may have added to it. */
export function stepMarks({ app, logo, secs, call }: RunStep) {
  return {
    app: nonEmptyMark(app),
    logo: nonEmptyMark(logo),
    secs: typeof secs === 'number' ? secs : undefined,
    call: nonEmptyMark(call),
  }
}

function nonEmptyMark(value: unknown) {
  return typeof value === 'string' && value ? value : undefined
}
