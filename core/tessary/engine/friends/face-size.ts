/** A face is shown far smaller. A few bytes can say that they are a picture of gigabytes. */
const MOST_SIDE = 1_024

const PNG = Buffer.from('89504e470d0a1a0a', 'hex')
const JPEG = Buffer.from('ffd8', 'hex')

/** Whether this is a JPEG or PNG that can be shown without harm. */
export function isFaceSized(picture: Buffer): boolean {
  const sides = sidesOf(picture)
  return sides?.every((side) => side > 0 && side <= MOST_SIDE) === true
}

function sidesOf(picture: Buffer): number[] | undefined {
  if (picture.length >= 24 && picture.subarray(0, 8).equals(PNG)) {
    return [picture.readUInt32BE(16), picture.readUInt32BE(20)]
  }
  if (!picture.subarray(0, 2).equals(JPEG)) return undefined
  // Segments, each with its length, until the one that begins the picture.
  for (let at = 2; at + 9 <= picture.length; at += 2 + picture.readUInt16BE(at + 2)) {
    const marker = picture.readUInt16BE(at)
    if (!hasLength(marker)) return undefined
    if (beginsPicture(marker)) return [picture.readUInt16BE(at + 5), picture.readUInt16BE(at + 7)]
  }
  return undefined
}

/** Where others stand, viewers would read on elsewhere than we do. */
function hasLength(marker: number): boolean {
  return marker >= 0xffc0 && marker < 0xffff && !(marker >= 0xffd0 && marker <= 0xffda)
}

function beginsPicture(marker: number): boolean {
  return marker <= 0xffcf && ![0xffc4, 0xffc8, 0xffcc].includes(marker)
}
