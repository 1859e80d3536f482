import { lookup } from 'node:dns'
import { request as porHttp } from 'node:http'
import { request as porHttps } from 'node:https'
import type { LookupFunction } from 'node:net'
import type { Pedir } from '../Cascaron.ts'
import { comoRespuesta } from '../comoRespuesta.ts'

/** Asks the network from this process, so that nothing of the browser is in between. */
export const pedir: Pedir = ({ url, method, headers }, { signal } = {}) =>
  new Promise((resolver, rechazar) => {
    const porRed = url.startsWith('https:') ? porHttps : porHttp
    const opciones = { method, headers: Object.fromEntries(headers), signal, lookup: comoNavegador }
    const ida = porRed(url, opciones, (vuelta) => resolver(comoRespuesta(vuelta, method)))
    ida.on('error', rechazar).end()
  })

/** Browsers take every name under `localhost` for this machine; the system's resolver may know none of them. */
const comoNavegador: LookupFunction = (nombre, opciones, responder) =>
  lookup(nombre.endsWith('.localhost') ? 'localhost' : nombre, opciones, responder)
