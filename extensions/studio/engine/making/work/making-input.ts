import { z } from 'zod'
import { byInput, legacy } from '#packages/contracts'
import { partsOf } from '../rules/parts.ts'
import type { MakingKind } from '../types/grid.ts'

const ROLES = ['first_frame', 'last_frame', 'reference', 'source'] as const
const id = z.string().min(1)

/** What is made, and how: the input of the four making functions, less their modes. */
export const MAKING_FIELDS = {
  part: z.string().optional().describe('in place of mode, as the window names it'),
  prompt: z.string().default(''),
  inputs: z
    .array(
      z.union([id, z.object({ id, slot: z.string().optional(), role: z.enum(ROLES).optional() })]),
    )
    .default([])
    .describe(
      'what is attached: ids of Library items or results, “@3.1” for a result of the project',
    ),
  count: z.number().int().min(1).optional().describe('of pictures'),
  shape: z.enum(['square', 'portrait', 'tall', 'wide', 'story']).optional(),
  aspect: z.string().optional().describe('“16:9”, in place of shape'),
  seconds: z.number().positive().optional(),
  quality: z.string().optional().describe('the resolution, as “1080p” or “2K”'),
  sound: z.boolean().optional().describe('of a video'),
  scale: z.number().positive().optional().describe('of an upscale'),
  voice: z.string().optional(),
  language: z.string().optional(),
  via: z.enum(['openrouter', 'runware']).optional().describe('for a model on both'),
  by: byInput,
  model: legacy(z.string().optional()),
  project: z.string().optional().describe('its id; a new one when absent'),
  version_of: z.string().optional().describe('the request to make again'),
}

export function makingInput(kind: MakingKind) {
  const modes = partsOf(kind).map(({ mode }) => mode)
  return z.object({ mode: z.enum(modes).optional(), ...MAKING_FIELDS })
}
