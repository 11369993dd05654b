/*
 * What services publish about their models’ requests. The price refresh hands it over; until its first
 * one Studio goes by what it knows itself. A file that can’t be read refuses the requests that need it.
 */

import { mkdirSync } from 'node:fs'
import { writeFile } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { isRecord } from '#packages/contracts'
import { perEngine } from '#packages/engine'
import { Clock } from '#packages/store'
import { writeWhole } from '../../state/make-once.ts'
import { studio } from '../../state/studio.ts'
import { upstreamId } from '../models/registry.ts'
import type { ModelEntry } from '../types/model.ts'
import { compileSchema, type SchemaCheck } from './compile-schema.ts'
import { definitionFile } from './definition-file.ts'
import { listingProblem, type VideoListing, videoListing } from './listing-problem.ts'
import { reasonOf } from './reason-of.ts'
import { runwareTaskSchema } from './shipped/runware-task-schema.ts'
import { shippedVideos } from './shipped/videos.ts'

interface RunwareDefinition {
  /** The JSON Schema of one task. */
  task: Record<string, unknown>
  modes: unknown[]
  fetchedAt: number
}

/** Tasks are checked before they have their id. */
const ANY_ID = '00000000-0000-4000-8000-000000000000'

const definitions = perEngine(() => {
  const runware = new Map<string, ReturnType<typeof runwareFile>>()
  return {
    runware(slug: string) {
      const file = runware.get(slug) ?? runwareFile(slug)
      runware.set(slug, file)
      return file
    },
    videos: definitionFile(
      () => join(studio().dirs.definitions, 'openrouter-videos.json'),
      (saved) => {
        const { models } = (saved as { models: VideoListing[] } | undefined) ?? shippedVideos()
        return new Map(models.map((model) => [model.id, model]))
      },
    ),
  }
})

function runwareFile(slug: string) {
  return definitionFile(
    () => join(studio().dirs.definitions, 'runware', `${slug}.json`),
    (saved): { task: Record<string, unknown>; check: SchemaCheck } | undefined => {
      const task = (saved as RunwareDefinition | undefined)?.task ?? runwareTaskSchema(slug)
      return task && { task, check: compileSchema(task) }
    },
  )
}

/** Keeps the request definition of a model’s page on Runware. */
export async function saveRunwareSchema(slug: string, page: unknown): Promise<void> {
  const definition = definitionOf(page)
  if (definition) await saveDefinition(definitions().runware(slug), definition)
}

/** Keeps OpenRouter’s list of video models. */
export async function saveOpenRouterVideos(models: readonly unknown[]): Promise<void> {
  const listings = models.flatMap((model) => videoListing(model) ?? [])
  if (listings.length === 0) return
  await saveDefinition(definitions().videos, { fetchedAt: Clock.now(), models: listings })
}

/** Why Runware wouldn’t take the task. */
export function runwareTaskProblem(
  { name, runware }: ModelEntry,
  task: Record<string, unknown>,
): string | undefined {
  const definition = runware && definitions().runware(runware.slug).read()
  if (!definition) {
    return `${name}: Runware's request definition isn't available, so nothing is sent`
  }
  const errors = definition.check({ taskUUID: ANY_ID, ...task })
  if (errors.length === 0) return undefined
  return `Runware's definition of ${name} doesn't allow this: ${reasonOf(definition.task, errors)}`
}

/** Why OpenRouter wouldn’t take the video request. */
export function openRouterVideoProblem(
  entry: ModelEntry,
  body: Record<string, unknown>,
): string | undefined {
  const listings = definitions().videos.read()
  if (!listings) {
    return `${entry.name}: OpenRouter's list of video models can't be read, so nothing is sent`
  }
  const listing = listings.get(upstreamId(entry))
  const why = listing && listingProblem(listing, body)
  return why && `OpenRouter's listing for ${entry.name} doesn't allow this: ${why}`
}

function definitionOf(page: unknown): RunwareDefinition | undefined {
  const { components, info } = isRecord(page) ? page : {}
  const schemas = isRecord(components) ? components.schemas : undefined
  const body = isRecord(schemas) ? schemas.RequestBody : undefined
  const task = isRecord(body) ? body.items : undefined
  const modes = isRecord(info) ? info['x-modes'] : undefined
  if (!isRecord(task)) return undefined
  return {
    task: trimmed(task) as Record<string, unknown>,
    modes: Array.isArray(modes) ? modes : [],
    fetchedAt: Clock.now(),
  }
}

/** A schema without what is written for people. */
function trimmed(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(trimmed)
  if (!isRecord(value)) return value
  const isForPeople = ([key, own]: [string, unknown]) =>
    key.startsWith('x-') ||
    (key === 'description' && typeof own === 'string') ||
    (key === 'examples' && Array.isArray(own))
  return Object.fromEntries(
    Object.entries(value)
      .filter((field) => !isForPeople(field))
      .map(([key, own]) => [key, trimmed(own)]),
  )
}

async function saveDefinition(file: { path(): string; forget(): void }, definition: object) {
  const path = file.path()
  mkdirSync(dirname(path), { recursive: true })
  await writeWhole(path, (out) => writeFile(out, JSON.stringify(definition)))
  file.forget()
}
