import { clipPlan } from '../media/clip-plan.ts'
import type { AttachmentFacts } from '../types/ask.ts'
import type { PreparedMedia } from '../types/media.ts'
import type { ModelEntry } from '../types/model.ts'
import type { InputRole } from '../types/records.ts'
import { isFrame } from './video-request.ts'

const PICTURE = `data:image/jpeg;base64,${btoa('\xff\xd8\xff\xd9')}`
/** A domain that nobody can have. */
const NOWHERE = 'https://studio.invalid'

/** Stands for media that nobody prepared yet, so that a request can be built and checked. */
export function stubMedia(
  facts: readonly AttachmentFacts[],
  roles: readonly (InputRole | undefined)[],
  { tokens, entry }: { tokens?: string[][]; entry?: ModelEntry } = {},
): PreparedMedia {
  const all = facts.flatMap((fact, at) => {
    const role = roles[at]
    return role ? { ...fact, role, number: at + 1, tokens: tokens?.[at] ?? [`@${at + 1}`] } : []
  })
  const ofKind = (kind: AttachmentFacts['kind'], isFirst: (role: InputRole) => boolean) => {
    const own = all.filter((one) => one.kind === kind)
    return [...own.filter(({ role }) => isFirst(role)), ...own.filter(({ role }) => !isFirst(role))]
  }

  return {
    images: ofKind('image', isFrame).map(({ width, height, role, tokens }) => ({
      dataUrl: PICTURE,
      width: width || 1024,
      height: height || 1024,
      bytes: 40,
      role,
      tokens,
    })),
    videos: ofKind('video', (role) => role === 'source').map((clip) => {
      const { number, role, tokens, duration } = clip
      const own = { cw: clip.width || 1280, ch: clip.height || 720 }
      const { cw, ch } = entry ? clipPlan(entry, own.cw, own.ch) : own
      return {
        ...stubUpload(`clip-${number}.mp4`),
        width: cw,
        height: ch,
        duration: duration || 5,
        role,
        tokens,
      }
    }),
    sounds: ofKind('audio', () => false).map(({ number, role, tokens, duration }) => ({
      ...stubUpload(`sound-${number}.mp3`),
      seconds: duration || 5,
      contentType: 'audio/mpeg',
      role,
      tokens,
    })),
    audio: [],
    texts: [],
  }
}

function stubUpload(name: string) {
  return { path: '', url: `${NOWHERE}/${name}`, prepId: '', bytes: 0 }
}
