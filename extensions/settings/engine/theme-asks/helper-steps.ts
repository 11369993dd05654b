import { relative, resolve } from 'node:path'
import type { HelperEvent, HelperStep } from '#packages/helpers'
import { shownPath, within } from '#packages/os'
import { changed, settings } from '../bound.ts'
import type { ThemeTurn } from '../types.ts'

/** Keeps on the turn what a coding helper says and does. */
export function hearHelper(turn: ThemeTurn, folder: string) {
  const { now } = settings().e.store
  const begun = new Map<string, number>()

  function onStep({ id, tool, input, state }: HelperStep) {
    const at = begun.get(id) ?? now()
    begun.set(id, at)
    const before = turn.steps.find((step) => step.id === id)
    const step = {
      id,
      // At its end a step may not say again what it was.
      tool: tool || before?.tool || '',
      target: targetOf(input, folder) || before?.target || '',
      state,
      ...(state !== 'doing' && { secs: Math.round((now() - at) / 1000) }),
      after: before?.after ?? turn.said.length,
    }
    if (before) Object.assign(before, step)
    else turn.steps.push(step)
    changed('themes')
  }

  return {
    onEvent(event: HelperEvent) {
      if (event.kind === 'step') onStep(event)
    },
    onText(text: string) {
      const words = text.trim()
      if (!words) return
      turn.said.push(words)
      changed('themes')
    },
  }
}

/** What a step acts on: a file, or else what it looks for or runs. */
export function targetOf(input: unknown, folder: string): string {
  const fields = Object(input) as Record<string, unknown>
  const first = (...names: string[]) =>
    names
      .map((name) => fields[name])
      .find((value): value is string => typeof value === 'string' && value !== '')
  const path = first('file_path', 'path', 'notebook_path')
  if (!path) return first('pattern', 'command', 'query', 'description') ?? ''
  const full = resolve(folder, path)
  return within(full, folder) ? relative(folder, full) : shownPath(full)
}
