/** What machines are made of. A release’s tag is its version. */
export const COMPUTE_IMAGE = 'images.thetessary.example/compute'

/** In development: built here from `compute/Dockerfile`, and taken before the other. */
export const LOCAL_IMAGE = 'tessary-compute:local'
