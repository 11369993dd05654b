import { notBuilt } from '../not-built.ts'
import type { ThreedHome } from '../types/views.ts'

export async function homeOf(): Promise<ThreedHome> {
  return notBuilt('homeOf')
}
