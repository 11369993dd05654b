import { settings } from './bound.ts'

/** One of Settings’ own folders for downloads and programs: on the disk, also of a home in memory. */
export function diskFolder(name: 'fonts' | 'themes'): string {
  const { e, files } = settings()
  return e.store.memory ? e.store.temp.of(`settings-${name}`) : files.own(name).root
}
