import type { Canal } from './Canal.ts'
import { montarPuente } from './montarPuente.ts'

// The bridge in a plain browser. It runs in a world of its own, next to the page's; `exponerEnPagina` is its other half.

declare const CLAVE: string
/** Carries a message to the main process, which sees by itself where it comes from. */
declare const tavrixCanal: (mensaje: string) => void
declare global {
  var tavrixRecibir: (mensaje: Recibido) => void
}

type Recibido =
  | { readonly tipo: 'respuesta'; readonly id: number; readonly valor: unknown }
  | { readonly tipo: 'fallo'; readonly id: number; readonly error: string }
  | { readonly tipo: 'noticia'; readonly nombre: string; readonly noticia: unknown }

const esperan = new Map<number, { resolver: (valor: never) => void; rechazar: (causa: Error) => void }>()
const oyentes = new Map<string, (noticia: never) => void>()
let ultima = 0

globalThis.tavrixRecibir = (mensaje) => {
  if (mensaje.tipo === 'noticia') {
    oyentes.get(mensaje.nombre)?.(mensaje.noticia as never)
    return
  }
  const espera = esperan.get(mensaje.id)
  esperan.delete(mensaje.id)
  if (mensaje.tipo === 'respuesta') espera?.resolver(mensaje.valor as never)
  else espera?.rechazar(new Error(mensaje.error))
}

const enviar = (tipo: 'peticion' | 'aviso', id: number, nombre: string, argumentos: readonly unknown[]) =>
  tavrixCanal(JSON.stringify({ tipo, id, nombre, argumentos: argumentos.map(comoTexto) }))

/** Bytes travel as text. */
const comoTexto = (valor: unknown) =>
  valor instanceof Uint8Array
    ? { base64: btoa(Array.from(valor, (byte) => String.fromCharCode(byte)).join('')) }
    : valor

const canal: Canal = {
  preguntar() {
    // A synchronous request is the only way to wait for an answer while the page stands still. It never reaches the
    // network: the main process answers it.
    const pregunta = new XMLHttpRequest()
    pregunta.open('POST', '/', false)
    pregunta.setRequestHeader('x-tavrix-caja', CLAVE)
    pregunta.send('')
    return JSON.parse(pregunta.responseText)
  },
  pedir: (nombre, ...argumentos) =>
    new Promise((resolver, rechazar) => {
      ultima += 1
      esperan.set(ultima, { resolver, rechazar })
      enviar('peticion', ultima, nombre, argumentos)
    }),
  avisar: (nombre, ...argumentos) => enviar('aviso', 0, nombre, argumentos),
  escuchar: (nombre, oyente) => oyentes.set(nombre, oyente),
  exponer(objeto) {
    const { port1: aqui, port2: alla } = new MessageChannel()
    aqui.onmessage = async ({ data: { id, nombre, argumentos } }) => {
      const operacion = Object.hasOwn(objeto, nombre) && objeto[nombre]
      try {
        if (typeof operacion === 'function') aqui.postMessage({ id, valor: await operacion(...argumentos) })
      } catch (causa) {
        aqui.postMessage({ id, error: causa instanceof Error ? causa.message : String(causa) })
      }
    }
    const entradas = Object.entries(objeto)
    const datos = entradas.filter(([, valor]) => typeof valor !== 'function')
    const operaciones = entradas.filter(([, valor]) => typeof valor === 'function').map(([nombre]) => nombre)
    const data = { datos: Object.fromEntries(datos), operaciones }
    window.dispatchEvent(new MessageEvent(CLAVE, { data, ports: [alla] }))
  },
}

// Frames run this script too, but get no bridge.
if (window === window.top) montarPuente(canal)
