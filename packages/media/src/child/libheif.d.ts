/** What we use of it: https://github.com/catdad-experiments/libheif-js#usage */
declare module 'libheif-js/wasm-bundle.js' {
  export interface HeifImage {
    get_width(): number
    get_height(): number
    is_primary(): boolean
    /** Fills the data, four bytes a pixel; told null when it can’t be decoded. */
    display(
      into: { data: Uint8ClampedArray; width: number; height: number },
      done: (drawn: unknown) => void,
    ): void
    free(): void
  }

  const libheif: {
    HeifDecoder: new () => { decode(file: Uint8Array): HeifImage[] }
  }
  export default libheif
}
