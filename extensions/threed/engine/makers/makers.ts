import { PICKS } from '#packages/models'
import type { PictureMaker, PictureMakerId, ThreedMaker } from '../types/makers.ts'

type Own = Pick<ThreedMaker, 'picture' | 'photos' | 'takes'> &
  Partial<Pick<ThreedMaker, 'short' | 'usd' | 'words' | 'exact' | 'views' | 'settings'>>

const TRELLIS_AIR = 'microsoft:trellis-2@4b'

/** Who makes 3D models. Names, logos and prices are those of the library of models. */
export const MAKERS = {
  trellis: maker('trellis', TRELLIS_AIR, {
    picture: 'image',
    photos: 1,
    settings: { resolution: 1024, textureSize: 2048, decimationTarget: 200_000 },
    takes: 'one to two minutes',
  }),
  'trellis-fine': maker('trellis-fine', TRELLIS_AIR, {
    usd: 0.12,
    picture: 'image',
    photos: 1,
    settings: { resolution: 1536, textureSize: 4096, decimationTarget: 500_000 },
    takes: 'two to three minutes',
  }),
  hunyuan: maker('hunyuan', 'tencent:hunyuan-3d@3.1-rapid', {
    short: 'Hunyuan Rapid',
    words: 200,
    picture: 'image',
    photos: 1,
    takes: 'three to four minutes',
  }),
  'hunyuan-pro': maker('hunyuan-pro', 'tencent:hunyuan-3d@3.1-pro', {
    short: 'Hunyuan Pro',
    words: 1024,
    picture: 'images',
    photos: 8,
    exact: 8,
    views: ['front', 'left', 'right', 'back', 'top', 'bottom', 'left front', 'right front'],
    takes: 'two to four minutes',
  }),
  tripo: maker('tripo', 'tripo:v3.1@0', {
    words: 1024,
    picture: 'images',
    photos: 4,
    views: ['front', 'left', 'back', 'right'],
    takes: 'about two minutes',
  }),
  rodin: maker('rodin', 'hyper3d:rodin@gen-2', {
    words: 1024,
    picture: 'images',
    photos: 5,
    settings: { meshMode: 'Raw', quality: 'medium', material: 'PBR' },
    takes: 'about two minutes',
  }),
  meshy: maker('meshy', 'meshy:meshy@6', {
    words: 600,
    picture: 'images',
    photos: 4,
    settings: { topology: 'triangle', remesh: true, polyCount: 100_000 },
    takes: 'four to six minutes',
  }),
  sam3d: maker('sam3d', 'meta:sam@3d', {
    short: 'SAM 3D',
    picture: 'image+mask',
    photos: 1,
    takes: 'about a minute',
  }),
} satisfies Record<string, ThreedMaker>

export type MakerId = keyof typeof MAKERS

/** Paints a model anew from a photo. */
export const REPAINT: ThreedMaker = {
  ...MAKERS.trellis,
  settings: { textureSize: 2048 },
  usd: 0.04,
  takes: 'about three minutes',
}

/** Who draws the picture first, for a maker that takes no words. */
export const PICTURES: Record<PictureMakerId, PictureMaker> = {
  klein: { ...factsOf('runware:400@4'), id: 'klein', line: 'fast' },
  pro: { ...factsOf('bfl:5@1'), id: 'pro', line: 'a cleaner picture' },
}

function maker(id: string, air: string, own: Own): ThreedMaker {
  const facts = factsOf(air)
  const byTime = pickOf(air).runware?.about ?? false
  return { id, ...facts, short: facts.name, byTime, ...own }
}

function factsOf(air: string) {
  const { name, facts, runware } = pickOf(air)
  if (!name || !facts?.maker || !facts.logo || !runware) throw new Error(`${air} lacks its facts`)
  return { air, name, maker: facts.maker.name, logo: facts.logo, usd: runware.usd }
}

function pickOf(air: string) {
  const pick = PICKS.find(({ runware }) => runware?.air === air)
  if (!pick) throw new Error(`the library has no ${air}`)
  return pick
}
