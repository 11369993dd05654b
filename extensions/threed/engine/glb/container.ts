/* The marks of a binary glTF file: https://registry.khronos.org/glTF/specs/2.0/glTF-2.0.html#binary-gltf-layout */

export const GLTF = 0x46546c67
export const JSON_CHUNK = 0x4e4f534a
export const BIN_CHUNK = 0x004e4942

/** Every chunk, and every piece of the binary, begins at a multiple of 4. */
export function aligned(length: number): number {
  return Math.ceil(length / 4) * 4
}
