/** A message by its conversation and its `ts`. */
export interface MessagePlace {
  channel: string
  ts: string
}

/** A message as ids name it: "C1/1700000000.000100". */
export function placeIn(id: string): MessagePlace | undefined {
  const [, channel = '', ts = ''] = /^([CGD][A-Z0-9]+)\/(\d+\.\d+)$/.exec(id) ?? []
  return channel ? { channel, ts } : undefined
}

/** The message that a link leads to. */
export function placeInLink(link: string): MessagePlace | undefined {
  const parts = /\/archives\/([CGD][A-Z0-9]+)\/p(\d{10})(\d{6})(?!\d)/.exec(link)
  const [, channel = '', seconds, digits] = parts ?? []
  return channel ? { channel, ts: `${seconds}.${digits}` } : undefined
}

/** The first message of the thread that a link leads into. */
export function fromLink(link: string): MessagePlace | undefined {
  const place = placeInLink(link)
  return place && { ...place, ts: threadTsOf(link) ?? place.ts }
}

/** What the link of a reply says its thread begins with. */
export function threadTsOf(link = ''): string | undefined {
  return /[?&]thread_ts=(\d+\.\d+)(?![\d.])/.exec(link)?.[1]
}

/** In milliseconds. */
export function msOf(ts: string | undefined): number {
  return Math.round(Number(ts ?? 0) * 1000)
}
