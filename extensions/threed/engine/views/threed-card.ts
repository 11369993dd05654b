import { lowerFirst, present, readyLine, roundUsd, usd } from '#packages/contracts'
import type { FromMac, ThreedModel } from '../types/model.ts'
import type { MakeCard, MakingView } from '../types/views.ts'
import { addressIfThere } from './file-address.ts'
import { makingOf } from './making-of.ts'
import { inOneLine } from './model-words.ts'
import { sourceOf, stillOf } from './pictures-of.ts'
import { viewOf } from './view-of.ts'

/** The card of a model’s last make. Asked again and again meanwhile, so it opens no GLB. */
export function threedCard(model: ThreedModel): MakeCard | undefined {
  const make = makingOf(model)
  if (!make) return undefined
  const { id, name, current, making } = model
  const { state, way, levelName, tierName, mac, model: maker, secs, cost, stages } = make
  const isDone = state === 'done'
  return present<MakeCard>({
    model: id,
    name,
    state,
    line: inOneLine([
      '3D',
      lowerFirst(way),
      levelName ?? tierName,
      `${maker} · ${mac ? 'free' : 'paid'}`,
    ]),
    maker,
    logo: make.logo,
    fallback: make.fallback,
    secs,
    cost,
    about: roundUsd(stages.reduce((sum, { usd, about = 0 }) => sum + (usd ?? about), 0)),
    mac: mac || undefined,
    stages: stages.map(({ key, label, state, by, logo, secs, usd, about, now, pct }) =>
      present({ key, label, state, by, logo, secs, usd, about, now, pct }),
    ),
    picture: pictureIn(model, make),
    view: isDone && making?.v === current ? viewOf(model) : undefined,
    still: stillOf(model),
    stop: make.stop,
    why: whyNot(model, make),
    ready: isDone ? readyLine(secs, cost) : undefined,
    open: `#/threed/${id}`,
  })
}

function whyNot({ line }: ThreedModel, make: MakingView) {
  if (make.state === 'failed') return make.line ?? line ?? 'It couldn’t be made.'
  return make.state === 'stopped' ? (make.line ?? line ?? 'Stopped.') : undefined
}

function pictureIn(model: ThreedModel, make: MakingView) {
  const { making } = model
  const src = making?.change === 'look' ? addressIfThere(model, making.source) : sourceOf(model)
  return src === undefined ? undefined : { src, ...captionOf(model, make) }
}

function captionOf({ from, making }: ThreedModel, { model: maker, stages }: MakingView) {
  if (making?.change === 'look') {
    return { title: 'The look it is given', sub: `${maker} paints the model again from it` }
  }
  if (from.kind === 'mac') return macCaption(from, maker)
  if (from.kind === 'photo') {
    const photos = 1 + (from.photos?.length ?? 0)
    const many = photos > 1 ? `them (${photos})` : 'it'
    return {
      title: 'Your photo',
      sub: from.pulled
        ? `${maker} pulls the one thing out of it`
        : `${maker} makes the model from ${many}`,
    }
  }
  const { by = 'Runware', usd: price } = stages.find(({ key }) => key === 'picture') ?? {}
  return {
    title: 'The picture it is made from',
    sub: inOneLine([`Drawn by ${by}`, price === undefined ? undefined : usd(price)]),
  }
}

function macCaption({ video, count }: FromMac, maker: string) {
  const what = count ? `${count} ${video ? 'frames' : 'photos'}` : 'its frames'
  return {
    title: video ? 'Your video' : 'Your photos',
    sub: `${maker} makes the model from ${what}, on this Mac`,
  }
}
