import type { Session } from '@supabase/supabase-js'
import { renovarSesion } from '@/core/backend/renovarSesion.ts'
import { leerSesionGuardada } from '@/core/backend/sesionGuardada.ts'
import { sesionSinRespuesta } from '@/core/backend/tokenDeSesion.ts'
import { enviarPorLaLinea } from '@/core/conexion/enviarPorLaLinea.ts'
import { esPagina } from '@/core/conexion/esDelBackend.ts'
import { notarHoraServidor } from '@/core/conexion/horaServidor.ts'
import { idEmpresaActual } from '@/core/empresa/empresaActual.ts'

const ENTRE_RELEVOS_MS = 30_000

/** What comes along with text copied from a PDF, and no database can store: a sale must not be refused for it. */
const sinImposibles = (json: string) =>
  json.replace(/(\\\\)|\\u0000|\\ud[89a-f][0-9a-f]{2}/g, (hallado, barras) => (barras ? hallado : ''))

/** The way of every request for data, files and functions. */
export async function pedirDatos(destino: RequestInfo | URL, opciones: RequestInit = {}): Promise<Response> {
  const headers = new Headers(opciones.headers)
  // The row policies show a visitor the data of the restaurant that the request names, and of no other.
  const empresa = idEmpresaActual()
  if (empresa) headers.set('x-tavrix-empresa', empresa)
  // An upload or a function may take its time, so neither is cut off when a probe of the line gets no answer.
  const deTablas = String(destino).includes('/rest/v1/')
  const body = typeof opciones.body === 'string' ? sinImposibles(opciones.body) : opciones.body
  const enviar = async () => {
    if (deTablas) return enviarPorLaLinea(destino, { ...opciones, body, headers })
    const respuesta = await fetch(destino, { ...opciones, body, headers })
    if (esPagina(respuesta)) throw new TypeError('Failed to fetch: the backend does not answer')
    return respuesta
  }

  const sesion = leerSesionGuardada()
  const respuesta = await enviar()
  if (deTablas) notarHoraServidor(respuesta)
  const conSuToken = headers.get('authorization') === `Bearer ${sesion?.access_token}`
  const token = respuesta.status === 401 && sesion && conSuToken ? await tokenEnLugarDe(sesion) : null
  if (!token) return respuesta
  headers.set('authorization', `Bearer ${token}`)
  // A refused token means that the backend has done nothing yet, so any request may be sent again.
  return enviar()
}

let ultimoRelevo = Number.NEGATIVE_INFINITY

/** Another token for the same person, when the backend no longer takes one that is good by the device's clock. */
async function tokenEnLugarDe({ access_token, user }: Session): Promise<string | null> {
  const guardada = leerSesionGuardada()
  if (guardada?.user.id !== user.id) return null
  if (guardada.access_token !== access_token) return guardada.access_token
  // Where a fresh token is refused too, something else is wrong, which renewing at every request would not mend.
  if (performance.now() - ultimoRelevo < ENTRE_RELEVOS_MS) return null
  const renovacion = await renovarSesion()
  if (renovacion.tipo === 'sinRespuesta') throw sesionSinRespuesta()
  ultimoRelevo = performance.now()
  return renovacion.tipo === 'renovada' ? renovacion.sesion.access_token : null
}
