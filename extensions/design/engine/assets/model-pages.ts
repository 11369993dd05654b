export const TAG = 'model-3d'

/** Stands in every page that shows a model. */
export const MODEL_CSS = ''

export function usesModel(text: string): boolean {
  return text.includes(TAG)
}

/** Puts each model’s still picture into its element, for where nothing draws it. */
export function stillModels(_html: string, _dir: string): string {
  throw new Error('not here yet')
}

/** The script elements that make the models of a live page turn. */
export async function partScripts(
  _dir: string,
  _options: { still: boolean; nonce?: string },
): Promise<string> {
  throw new Error('not here yet')
}

/** A page with what draws its models, for a picture (or a PDF) of it. */
export async function withPart(_html: string, _dir: string, _pdf: boolean): Promise<string> {
  throw new Error('not here yet')
}
