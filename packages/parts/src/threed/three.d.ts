// The package has no types of its own. They come with @types/three, which makes this file useless.
declare module 'three'
declare module 'three/addons/*'
