import { typeOfFile } from '#packages/os'

const KINDS = { image: 'image', video: 'video', audio: 'sound' } as const

/** What a file is by its name; undefined for anything but a photo, a video or a sound. */
export function kindOfFile(name: string): 'image' | 'video' | 'sound' | undefined {
  const [type = ''] = typeOfFile(name).split('/')
  return Object.hasOwn(KINDS, type) ? KINDS[type as keyof typeof KINDS] : undefined
}
