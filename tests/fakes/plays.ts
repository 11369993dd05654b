import './outside.ts'

/** A hand-written world for a recording: the fakes that `outside.ts` reaches. */
export const world = () => ({ fetch: globalThis.fetch })
