/**
 * Takes the picture that stands for a video, and its length. Answers whether there is one; never
 * fails. Either program may be missing.
 */
export async function takePoster(
  _dir: string,
  _file: string,
  _ffmpeg?: string,
  _ffprobe?: string,
): Promise<boolean> {
  throw new Error('not here yet')
}
