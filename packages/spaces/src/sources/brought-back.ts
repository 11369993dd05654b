import type { Source } from '../types.ts'

/** A source whose read was under way when its space or the engine went: nobody ends that read. */
export function broughtBack<Kept extends Pick<Source, 'state' | 'text'>>(source: Kept): Kept {
  if (source.state !== 'reading') return source
  return { ...source, state: source.text ? 'read' : 'new' }
}
