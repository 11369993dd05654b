export { type KeyMarks, keyMarks } from './key-marks.ts'
export { KeyPicture } from './key-picture.tsx'
