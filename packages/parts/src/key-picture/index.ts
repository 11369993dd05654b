export { KeyPicture } from './key-picture.tsx'
