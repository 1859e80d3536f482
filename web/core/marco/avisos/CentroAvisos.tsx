export function CentroAvisos() {
  return null
}
