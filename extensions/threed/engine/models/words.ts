import { notBuilt } from '../not-built.ts'
import type { ModelFrom, VersionFrom } from '../types/model.ts'

/** How a model is made, in words: “From 3 photos”. */
export function wayWords(from: ModelFrom): string {
  return notBuilt('wayWords', from)
}

export function wayOf(from: ModelFrom): VersionFrom {
  return notBuilt('wayOf', from)
}

/** “150,000 triangles”. */
export function trianglesWords(triangles: number): string {
  return notBuilt('trianglesWords', triangles)
}

/** “2.4 MB”. */
export function bytesWords(bytes: number): string {
  return notBuilt('bytesWords', bytes)
}
