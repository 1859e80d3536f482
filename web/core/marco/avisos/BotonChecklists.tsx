export function BotonChecklists() {
  return null
}
