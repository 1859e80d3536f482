import type { Precarga } from '@/app/trabajador/Precarga.ts'

/** A dead line must not keep the till on a blank page for as long as the browser would wait. */
const LIMITE_RED_MS = 6_000

export function esPaginaDeTrabajo(ruta: string): boolean {
  return /^\/pos(\/|$)/.test(ruta)
}

/** The network's answer as it is; when there is none in time, the start page that is kept on the device. */
export async function responderPagina(
  peticion: Request,
  precarga: Pick<Precarga, 'inicio'>,
): Promise<Response> {
  const red = fetch(peticion)
  const aTiempo = await Promise.race([
    red.catch(() => null),
    new Promise<null>((pasar) => setTimeout(pasar, LIMITE_RED_MS, null)),
  ])
  return aTiempo ?? (await precarga.inicio()) ?? red
}
