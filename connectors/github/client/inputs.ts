import { z } from 'zod'

/** What several functions take. */
export const repo = z.string().min(1).describe('owner/name, or its link')
export const number = z.int().min(1)
export const state = z.enum(['open', 'closed', 'all']).default('open')

/** How many rows, of the 100 that one page gives at most. */
export const count = (usual: number) => z.int().min(1).max(100).default(usual)

export const pullState = z.enum(['open', 'closed', 'merged', 'all']).default('open')
export const time = z.union([z.string(), z.number()])
export const names = z.array(z.string().min(1)).default([])
