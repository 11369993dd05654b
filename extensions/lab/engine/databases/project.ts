import { notBuilt } from '../not-built.ts'
import type { DrizzleProject } from '../types/schemas.ts'

/** A Drizzle project in Documents, read from its files: none of its code runs. */
export async function readProject(place: string): Promise<DrizzleProject> {
  return notBuilt('a Drizzle project', place)
}
