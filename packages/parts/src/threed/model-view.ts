import {
  ACESFilmicToneMapping,
  Box3,
  DirectionalLight,
  HemisphereLight,
  MathUtils,
  PerspectiveCamera,
  PMREMGenerator,
  Scene,
  SRGBColorSpace,
  Vector3,
  WebGLRenderer,
} from 'three'
import { OrbitControls } from 'three/addons/controls/OrbitControls.js'
import { RoomEnvironment } from 'three/addons/environments/RoomEnvironment.js'
import { GLTFLoader } from 'three/addons/loaders/GLTFLoader.js'

export interface ModelLights {
  preset?: 'studio' | 'soft' | 'sun' | 'night'
  /** Degrees round the model. */
  sun?: number
  /** Degrees above the ground, 5 to 85. */
  height?: number
  /** 0 to 2. */
  strength?: number
}

interface Look {
  env: number
  blur: number
  exposure: number
  /** Its colour and strength. */
  key: [number, number]
  /** The colours above and below, and their strength. */
  sky: [number, number, number]
}

const studio: Look = {
  env: 0.55,
  blur: 0.04,
  exposure: 1,
  key: [0xffffff, 1.1],
  sky: [0xffffff, 0x8a8577, 0.25],
}
const LOOKS: Record<string, Look> = {
  studio,
  soft: {
    env: 0.95,
    blur: 0.14,
    exposure: 1.05,
    key: [0xffffff, 0.45],
    sky: [0xffffff, 0xa9a49a, 0.55],
  },
  sun: {
    env: 0.5,
    blur: 0.04,
    exposure: 1,
    key: [0xfff0d8, 2.6],
    sky: [0x9cc4ff, 0x6b5d4a, 0.35],
  },
  night: {
    env: 0.35,
    blur: 0.04,
    exposure: 0.95,
    key: [0xa8bcff, 1.8],
    sky: [0x3a4f80, 0x0a0a10, 0.3],
  },
}

/** Draws one model into a box: lit, aimed at, and turnable with the pointer. */
export function modelView(box: HTMLElement, lights: ModelLights, turn: boolean) {
  const { preset = 'studio', sun = 37, height = 45, strength = 1 } = lights
  const look = LOOKS[preset] ?? studio

  const renderer = new WebGLRenderer({ antialias: true, alpha: true })
  renderer.setPixelRatio(Math.min(window.devicePixelRatio || 1, 2))
  renderer.outputColorSpace = SRGBColorSpace
  renderer.toneMapping = ACESFilmicToneMapping
  renderer.toneMappingExposure = look.exposure
  const canvas = renderer.domElement
  canvas.style.cssText =
    'position:absolute;inset:0;width:100%;height:100%;display:block;touch-action:none'
  box.append(canvas)

  const scene = new Scene()
  const generator = new PMREMGenerator(renderer)
  // The blur leaves nothing finer, and where no graphics card helps a larger one takes seconds.
  const room = generator.fromScene(new RoomEnvironment(), look.blur, 0.1, 100, { size: 64 })
  scene.environment = room.texture
  scene.environmentIntensity = look.env
  const key = new DirectionalLight(...look.key)
  key.intensity *= Math.max(strength, 0)
  scene.add(new HemisphereLight(...look.sky), key)

  const camera = new PerspectiveCamera(30, 1, 0.01, 1000)
  const controls = new OrbitControls(camera, canvas)
  controls.enableDamping = true
  controls.enablePan = false
  controls.autoRotate = turn
  controls.autoRotateSpeed = 1.6
  let shown: { removeFromParent(): void } | undefined
  let radius = 1
  let ended = false

  function aim() {
    const [wide, high] = [Math.max(box.clientWidth, 1), Math.max(box.clientHeight, 1)]
    renderer.setSize(wide, high, false)
    const aspect = wide / high
    const distance = (radius / Math.sin(MathUtils.degToRad(15))) * (1.25 / Math.min(aspect, 1))
    camera.aspect = aspect
    camera.near = distance / 100
    camera.far = distance * 100
    camera.position.set(1, 0.55, 1.25).setLength(distance)
    camera.lookAt(0, 0, 0)
    camera.updateProjectionMatrix()
  }

  function draw() {
    controls.update()
    renderer.render(scene, camera)
  }

  aim()
  const sizes = new ResizeObserver(aim)
  sizes.observe(box)
  renderer.setAnimationLoop(draw)

  return {
    canvas,
    draw,
    /** Shows the GLB at an address, in place of the one before. */
    async load(src: string) {
      const { scene: model } = await new GLTFLoader().loadAsync(src)
      if (ended) return
      const bounds = new Box3().setFromObject(model)
      model.position.sub(bounds.getCenter(new Vector3()))
      shown?.removeFromParent()
      shown = model
      scene.add(model)
      radius = Math.max(bounds.getSize(new Vector3()).length() / 2, 0.001)
      const down = MathUtils.degToRad(90 - MathUtils.clamp(height, 5, 85))
      key.position.setFromSphericalCoords(6 * radius, down, MathUtils.degToRad(sun))
      aim()
    },
    end() {
      ended = true
      renderer.setAnimationLoop(null)
      sizes.disconnect()
      controls.dispose()
      generator.dispose()
      renderer.dispose()
      canvas.remove()
    },
  }
}
