/** How long ago something happened: "12min", "3h", "2d". */
export function antiguedadCorta(instante: string, ahora = Date.now()): string {
  // The clock of a device may run behind the backend's.
  const minutos = Math.max(0, Math.floor((ahora - Date.parse(instante)) / 60_000))
  if (minutos < 60) return `${minutos}min`
  const horas = Math.floor(minutos / 60)
  return horas < 24 ? `${horas}h` : `${Math.floor(horas / 24)}d`
}
