import { cambiosDeDerechos, escribirDerecho } from './derechos.ts'
import type { Objeto, Objetos } from './objetos.ts'

/** The statements that make `antes` into `despues`, with the comments of the schemas. Empty when nothing differs. */
export function diferencia(antes: Objetos, despues: Objetos): string {
  const nuevas = new Set<string>()
  const bajas = new Set<string>()
  for (const [llave, pieza] of despues.piezas) {
    const vieja = antes.piezas.get(llave)
    if (vieja && vieja.definicion === pieza.definicion) continue
    nuevas.add(llave)
    if (vieja && !seReemplaza(vieja, pieza)) bajas.add(llave)
  }
  for (const llave of antes.piezas.keys()) if (!despues.piezas.has(llave)) bajas.add(llave)
  // What stands on something that is dropped goes first, and comes back after it. The set grows while it is walked.
  for (const llave of bajas) {
    const caida = antes.piezas.get(llave)
    for (const [otra, pieza] of antes.piezas) {
      if (bajas.has(otra) || !caida || !nombra(sujeto(pieza), caida)) continue
      bajas.add(otra)
      if (despues.piezas.has(otra)) nuevas.add(otra)
    }
  }

  const sentencias: string[] = []
  const quitadas = new Set<string>()
  const quitar = (llave: string) => {
    const pieza = antes.piezas.get(llave)
    if (!pieza || quitadas.has(llave)) return
    quitadas.add(llave)
    for (const otra of bajas) {
      const apoyada = antes.piezas.get(otra)
      if (apoyada && nombra(sujeto(apoyada), pieza)) quitar(otra)
    }
    sentencias.push(`drop ${llave};`)
  }
  for (const llave of bajas) quitar(llave)

  const puestas = new Set<string>()
  const poner = (llave: string) => {
    const pieza = despues.piezas.get(llave)
    if (!pieza || !nuevas.has(llave) || puestas.has(llave)) return
    puestas.add(llave)
    for (const otra of nuevas) {
      const apoyo = despues.piezas.get(otra)
      if (apoyo && nombra(alCrearse(pieza), apoyo)) poner(otra)
    }
    sentencias.push(
      pieza.texto.replace(/^(\s*)create (?:or replace )?(?=function )/im, '$1create or replace '),
    )
  }
  for (const llave of nuevas) poner(llave)

  const caidos = new Set([...bajas].map((llave) => llave.slice(llave.indexOf(' ') + 1)))
  for (const nombre of new Set([...antes.derechos.keys(), ...despues.derechos.keys()])) {
    const habia = caidos.has(nombre) ? [] : (antes.derechos.get(nombre) ?? [])
    const hay = despues.derechos.get(nombre) ?? []
    const quitados = cambiosDeDerechos(habia, hay)
    // Taking a right from a table takes it from the columns too: so all that hold are given anew.
    if (quitados) sentencias.push([...quitados, ...hay].map(escribirDerecho).join('\n'))
  }
  return sentencias.join('\n\n')
}

/** The database replaces a function whose arguments and result stay; everything else is dropped and made anew. */
function seReemplaza(vieja: Objeto, nueva: Objeto): boolean {
  return vieja.clase === 'function' && cabeza(vieja) === cabeza(nueva)
}

function cabeza(funcion: Objeto): string {
  const hasta = / (language|immutable|stable|volatile|strict|security|set|parallel|cost|rows|as) /i
  return funcion.definicion.split(hasta, 1)[0] ?? ''
}

/** The part of a definition that keeps what it names from being dropped: what functions do is not looked at then. */
const sujeto = (pieza: Objeto): string => (pieza.clase === 'function' ? cabeza(pieza) : pieza.definicion)

/** The part that names what has to be there before. Bodies in plpgsql are looked at when they run. */
const alCrearse = (pieza: Objeto): string =>
  / language plpgsql /i.test(pieza.definicion) ? cabeza(pieza) : pieza.definicion

function nombra(texto: string, otra: Objeto): boolean {
  if (otra.clase === 'policy' || otra.clase === 'trigger') return false
  return new RegExp(`\\b${otra.nombre.replace('.', '\\.')}\\b`).test(texto)
}
