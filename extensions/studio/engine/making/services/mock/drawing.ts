import { chanceOf } from './chance.ts'

interface Drawing {
  seed: string
  width: number
  height: number
  /** A JPEG, which is coloured anew. */
  photo?: Uint8Array
  /** Only an ellipse in the middle stays. */
  cutout: boolean
}

/** Two colours, a disc and some grain, as an SVG: over the photo when there is one. */
export function drawing({ seed, width, height, photo, cutout }: Drawing): string {
  const chance = chanceOf(seed)
  const [from, to, disc] = [360 * chance(), 360 * chance(), 360 * chance()]
  const [x, y] = [(0.25 + 0.5 * chance()) * width, (0.25 + 0.5 * chance()) * height]
  const radius = (0.15 + 0.2 * chance()) * Math.min(width, height)
  const whole = 'width="100%" height="100%"'
  const jpeg = photo && `data:image/jpeg;base64,${Buffer.from(photo).toString('base64')}`

  return `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}">
  <defs>
    <linearGradient id="sky" x2="1" y2="1">
      <stop stop-color="${hex(from, 0.7, 0.6)}"/>
      <stop offset="1" stop-color="${hex(to, 0.65, 0.3)}"/>
    </linearGradient>
    <filter id="tint" color-interpolation-filters="sRGB">
      <feColorMatrix type="hueRotate" values="${Math.round(from)}"/>
      <feColorMatrix type="saturate" values="1.15"/>
    </filter>
    <filter id="grain" x="0" y="0" width="1" height="1" color-interpolation-filters="sRGB">
      <feTurbulence type="fractalNoise" baseFrequency="0.8" seed="${Math.round(disc)}"/>
      <feComponentTransfer><feFuncA type="linear" slope="0" intercept="0.12"/></feComponentTransfer>
    </filter>
    <clipPath id="middle">
      <ellipse cx="${width / 2}" cy="${height / 2}" rx="${0.36 * width}" ry="${0.42 * height}"/>
    </clipPath>
  </defs>
  <g ${cutout ? 'clip-path="url(#middle)"' : ''}>
    ${jpeg ? `<image ${whole} preserveAspectRatio="xMidYMid slice" filter="url(#tint)" href="${jpeg}"/>` : ''}
    <g ${jpeg ? 'style="mix-blend-mode: soft-light"' : ''}>
      <rect ${whole} fill="url(#sky)"/>
      <circle cx="${x}" cy="${y}" r="${radius}" fill="${hex(disc, 0.8, 0.7)}" opacity="0.55"/>
    </g>
  </g>
  ${cutout ? '' : `<rect ${whole} filter="url(#grain)"/>`}
</svg>`
}

/** A hue in degrees, saturation and lightness from 0 to 1. */
function hex(hue: number, saturation: number, lightness: number): string {
  const reach = saturation * Math.min(lightness, 1 - lightness)
  const channel = (n: number) => {
    const place = (n + hue / 30) % 12
    const level = lightness - reach * Math.max(-1, Math.min(place - 3, 9 - place, 1))
    return Math.round(255 * level)
      .toString(16)
      .padStart(2, '0')
  }
  return `#${channel(0)}${channel(8)}${channel(4)}`
}
