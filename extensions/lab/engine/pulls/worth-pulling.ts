const OTHER_FORMS = /\.(?:h5|msgpack|ot|onnx|onnx_data|tflite|mlmodel|gguf)$/
const OTHER_FOLDERS = /^(?:onnx|coreml|openvino|tf|flax)\//
const OTHER_MODELS = /^(?:tf|flax|rust)_model[^/]*$/
const OLD_WEIGHTS = /(?:^|\/)pytorch_model[^/]*\.bin$/

/** What a model needs to run here, without its weights in other programs’ forms. */
export function worthPulling<File extends { path: string }>(files: File[]): File[] {
  const hasSafetensors = files.some(({ path }) => path.endsWith('.safetensors'))
  return files.filter(
    ({ path }) =>
      !isGitFile(path) &&
      ![OTHER_FORMS, OTHER_FOLDERS, OTHER_MODELS].some((pattern) => pattern.test(path)) &&
      !(hasSafetensors && OLD_WEIGHTS.test(path)),
  )
}

export function isGitFile(path: string): boolean {
  return /(?:^|\/)\.gitattributes$/.test(path)
}
