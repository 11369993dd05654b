/*
 * Media as OpenRouter takes them inside a request: pictures as data, clips and sounds by a link.
 */

export function picturePart(dataUrl: string) {
  return { type: 'image_url', image_url: { url: dataUrl } }
}

export function clipPart(url: string, options: { processing?: 'static' } = {}) {
  return { type: 'video_url', video_url: { url, ...options } }
}

export function soundPart(url: string) {
  return { type: 'audio_url', audio_url: { url } }
}
