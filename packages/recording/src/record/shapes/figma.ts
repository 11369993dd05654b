import { isRecord } from '#packages/contracts'
import type { Mask } from '../../types/index.ts'
import { onTable } from './on-table.ts'

/*
 * Answers of Figma’s API without the people who aren’t on the mask’s table, and without anybody’s
 * picture: https://developers.figma.com/docs/rest-api/
 */

/** A person’s picture, under whatever name. */
const PICTURE =
  /^(?:img_?url|avatar.*|photo.*|profile_?(?:image|picture|photo).*|thumbnail_?url_?(?:user|profile))$/i

const PERSON = ['handle', 'id', 'email']

export function figmaAnswer(path: string, body: unknown, mask: Mask): unknown {
  if (path !== '/v1/me') return withoutStrangers(body, mask)
  if (!isRecord(body)) return body
  const { status, err } = body
  return { ...onTable(body, PERSON, mask), ...(status !== undefined && { status, err }) }
}

/** Undefined for somebody who isn’t on the table. */
function withoutStrangers(value: unknown, mask: Mask): unknown {
  if (Array.isArray(value)) {
    return value.map((item) => withoutStrangers(item, mask)).filter((item) => item !== undefined)
  }
  if (!isRecord(value)) return value
  if (typeof value.handle === 'string') {
    return mask.has(value.handle) ? onTable(value, PERSON, mask) : undefined
  }
  return Object.fromEntries(
    Object.entries(value)
      .filter(([name]) => !PICTURE.test(name))
      .map(([name, member]) => [name, withoutStrangers(member, mask)])
      .filter(([, member]) => member !== undefined),
  )
}
