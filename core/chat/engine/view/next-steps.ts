import type { ChatEntry } from '#packages/agent'
import type { FunctionDef } from '#packages/contracts'
import { isRecord } from '#packages/contracts'
import type { Engine } from '#packages/engine'
import type { NextStep } from '#packages/parts/src/chat/items.ts'
import { kindOf } from '../words/failure-kinds.ts'
import { serviceName } from '../words/service-name.ts'
import { functionCalled, openingWords, resultsOf } from './calls.ts'

type Needs = Pick<Engine, 'registry' | 'connected' | 'nameOf' | 'known' | 'models'>

const DELETES = /\b(delete|remove|erase|wipe|clean out|clean up|get rid of|throw away)\b/i

/** What the person can do after an exchange that ended without what they asked for. */
export function nextOf(e: Needs, entries: readonly ChatEntry[]): NextStep[] {
  const text = openingWords(entries)
  for (const entry of resultsOf(entries)) {
    const line = entry.card?.error?.line ?? entry.result?.match(/^error: (.*)/)?.[1]
    const step = line && mending(e, line, e.registry.get(functionCalled(entry).name), text)
    if (step) return [step]
  }

  const notices = entries.flatMap((entry) =>
    entry.kind === 'note' || entry.kind === 'failed' ? (entry.text ?? '') : [],
  )
  if (notices.some((line) => kindOf(line) === 'limit')) return [{ act: 'spending' }]

  const isDone = trashed(entries) || wrote(e, entries)
  const files = DELETES.test(text) && !isDone ? foundIn(entries) : []
  if (files.length === 0) return []
  const count = files.length
  return [
    { act: 'trash', count, files },
    { act: 'list', count, files },
  ]
}

function mending(
  e: Needs,
  line: string,
  fn: FunctionDef | undefined,
  text: string,
): NextStep | undefined {
  const needs = (fn?.needs ?? []).map((id) => ({ service: id, name: serviceName(e, id) }))
  switch (kindOf(line)) {
    case 'connect': {
      const service = needs.find(({ name }) => line.includes(name)) ?? needs[0]
      if (!service) return undefined
      const act = e.connected().includes(service.service) ? 'again' : 'connect'
      return { act, ...service, text }
    }
    case 'reconnect': {
      const service = needs.find(({ name }) => line.startsWith(name)) ?? needs[0]
      const account = line.match(/sign-in for (\S+?)\.?(?:\s|$)/)?.[1]
      return service && { act: 'reconnect', ...service, account, text }
    }
    case 'limit':
      return { act: 'spending' }
    case 'helper':
      return helperStep(e, line)
    default:
      return undefined
  }
}

function helperStep({ models: { who } }: Needs, line: string): NextStep {
  const helpers = who.helpers()
  const helper =
    helpers.find(({ name }) => line.includes(`${name} is`)) ??
    helpers.find(({ id }) => who.helperState(id) !== 'ready') ??
    helpers[0]
  const { id, name } = helper ?? { id: 'claude-code', name: 'Claude Code' }
  const signedOut = helper && who.helperState(id) === 'signed_out'
  return { act: 'helper', helper: id, name, state: signedOut ? 'signed_out' : 'not_installed' }
}

function trashed(entries: readonly ChatEntry[]) {
  return entries.some(
    (entry) =>
      (entry.kind === 'note' && entry.shown) ||
      (entry.kind === 'call' && functionCalled(entry).name === 'files.trash'),
  )
}

/** “Remove the background” is no word about the files themselves, once something was made of them. */
function wrote({ registry }: Needs, entries: readonly ChatEntry[]) {
  return resultsOf(entries).some((entry) => {
    if (!entry.card || entry.card.state === 'failed') return false
    const effects = registry.get(functionCalled(entry).name)?.effect ?? []
    return entry.card.made.length > 0 || effects.some((effect) => effect !== 'reads')
  })
}

function foundIn(entries: readonly ChatEntry[]) {
  const files = resultsOf(entries).flatMap((entry) => {
    const data = functionCalled(entry).name === 'files.find' ? entry.card?.data : undefined
    return Array.isArray(data) ? data : []
  })
  const paths = files.map((file) => (isRecord(file) ? file.file : undefined))
  return [...new Set(paths.filter((path) => typeof path === 'string'))]
}

/** After a turn that an engine’s end cut off. */
export function againOf(entries: readonly ChatEntry[]): NextStep[] {
  const text = openingWords(entries)
  return text.trim() ? [{ act: 'again', text }] : []
}

/** The reply to a blocked request that the model left without one. */
export function blockedLine([step]: readonly NextStep[]): string | undefined {
  switch (step?.act) {
    case 'connect':
      return `I can’t do that yet: ${step.name} isn’t connected.`
    case 'reconnect':
      return `I can’t do that yet: ${step.name} stopped taking its sign-in. Reconnect it, then ask again.`
    case 'helper': {
      const state = step.state === 'signed_out' ? 'is signed out' : 'isn’t set up'
      return `I can’t do that yet: ${step.name} ${state}.`
    }
    case 'again':
      return step.name && `${step.name} is connected now. Ask again whenever you like.`
    case 'spending':
      return 'Your monthly spending is used up, so nothing was spent.'
    default:
      return undefined
  }
}
