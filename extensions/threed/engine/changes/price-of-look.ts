import { present, upperFirst, usd } from '#packages/contracts'
import { isPhoto } from '../make/start/photo.ts'
import { REPAINT } from '../makers/makers.ts'
import { monthNow, monthRefusal } from '../makers/month.ts'
import { NOT_CONNECTED, runwareKeyNow } from '../makers/runware-key.ts'
import { mustModel } from '../models/records.ts'
import type { LookPrice } from '../types/changes.ts'
import type { ThreedModel } from '../types/model.ts'

/** What a new look costs. What stops it is said in `refusal`. */
export async function priceOfLook(ask: { model: string; photo?: string }): Promise<LookPrice> {
  const connected = (await runwareKeyNow()) !== undefined
  const model = mustModel(ask.model)
  const { name, logo, usd: price, takes } = REPAINT
  const words = usd(price, { about: true })
  return present({
    by: name,
    logo,
    usd: price,
    total: price,
    words,
    line: `${name} is given its shape and your photo, and paints it again. ${upperFirst(words)}, billed by the second, ${takes}.`,
    connected,
    month: monthNow(),
    refusal: connected ? refusalOf(model, ask.photo) : NOT_CONNECTED,
    triangles: model.versions.find(({ n }) => n === model.current)?.triangles,
  })
}

function refusalOf({ name, state, current }: ThreedModel, photo?: string) {
  if (state === 'making') return `“${name}” is being made. Change it once it’s ready.`
  if (!current) return `“${name}” has no model yet.`
  if (!photo) return 'Attach a photo of the look you want.'
  if (!isPhoto(photo)) return 'A new look is made from a picture: PNG, JPEG or WebP.'
  return monthRefusal(REPAINT.usd)
}
