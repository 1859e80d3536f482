/*
 * Rebuilds a ticket design from stored data of unknown shape. Each section gets a reader that
 * pairs the stored values with the defaults, and the result is put together field by field, so
 * unknown keys do not survive. Lists and links have checks of their own after that. Nothing here
 * throws on odd input: null, an array or a number simply yields the default design.
 */
import { empresaActual } from '@/core/empresa/empresaActual.ts'
import type { DisenoTicket, SeccionTicket } from '@/printing/DisenoTicket.ts'
import {
  LIMITES_TICKET as LIMITES,
  TICKET_PREDETERMINADO as PREDETERMINADO,
  SECCIONES_TICKET,
} from '@/printing/ticket/disenoTicket.ts'

/** The design of the current restaurant's tickets. */
export function disenoTicketActual(): DisenoTicket {
  // Without a current company, or without a stored design, undefined goes in and the defaults come
  // out.
  return normalizarDisenoTicket(empresaActual()?.branding.ticket)
}

/** A whole, valid design out of whatever was stored: what is missing or makes no sense gets its default. */
export function normalizarDisenoTicket(guardado: unknown): DisenoTicket {
  // From here on a missing section reads as undefined, which its reader treats as an empty one.
  const diseno = objeto(guardado)
  const encabezado = lector(diseno.encabezado, PREDETERMINADO.encabezado)
  const datos = lector(diseno.datos, PREDETERMINADO.datos)
  const platillos = lector(diseno.platillos, PREDETERMINADO.platillos)
  const totales = lector(diseno.totales, PREDETERMINADO.totales)
  const qr = lector(diseno.qr, PREDETERMINADO.qr)
  const pie = lector(diseno.pie, PREDETERMINADO.pie)
  return {
    v: 1,
    anchoPapel: diseno.anchoPapel === 80 ? 80 : 58,
    orden: ordenar(diseno.orden),
    encabezado: {
      logo: encabezado.siNo('logo'),
      tamanoLogo: encabezado.uno('tamanoLogo', ['chico', 'mediano', 'grande']),
      nombre: encabezado.siNo('nombre'),
      nombreGrande: encabezado.siNo('nombreGrande'),
      frase: encabezado.texto('frase', LIMITES.frase),
      razonSocial: encabezado.texto('razonSocial', LIMITES.razonSocial),
      rfc: encabezado.texto('rfc', LIMITES.rfc).toUpperCase(),
      direccionFiscal: encabezado.texto('direccionFiscal', LIMITES.direccionFiscal),
      sucursal: encabezado.siNo('sucursal'),
      direccionSucursal: encabezado.siNo('direccionSucursal'),
      telefonoSucursal: encabezado.siNo('telefonoSucursal'),
    },
    datos: {
      titulo: datos.texto('titulo', LIMITES.titulo),
      folio: datos.siNo('folio'),
      folioGrande: datos.siNo('folioGrande'),
      tipo: datos.siNo('tipo'),
      cliente: datos.siNo('cliente'),
      mesero: datos.siNo('mesero'),
      personas: datos.siNo('personas'),
      fecha: datos.siNo('fecha'),
    },
    platillos: {
      notas: platillos.siNo('notas'),
      precioUnitario: platillos.siNo('precioUnitario'),
    },
    totales: {
      iva: totales.uno('iva', ['ninguno', 'incluido', 'desglosado']),
      totalGrande: totales.siNo('totalGrande'),
      propinaSugerida: propinas(objeto(diseno.totales).propinaSugerida),
    },
    qr: {
      tipo: qr.uno('tipo', ['ninguno', 'resena', 'sitio', 'personalizado']),
      url: enlace(qr.texto('url', LIMITES.qrUrl)),
      texto: qr.texto('texto', LIMITES.qrTexto),
    },
    pie: {
      texto: pie.texto('texto', LIMITES.pieTexto),
      whatsapp: pie.siNo('whatsapp'),
      redes: pie.siNo('redes'),
      sitio: pie.siNo('sitio'),
      leyenda: pie.texto('leyenda', LIMITES.leyenda),
    },
  }
}

/**
 * Arrays and null are also of type "object", so they are ruled out by hand and count as empty.
 */
function objeto(valor: unknown): Readonly<Record<string, unknown>> {
  return typeof valor === 'object' && valor !== null && !Array.isArray(valor) ? { ...valor } : {}
}

/**
 * The keys of a section whose values are of one type; the others map to never and drop out of the
 * union. Asking siNo for a text field therefore does not compile.
 */
type ClavesDe<Seccion, Tipo> = {
  [Clave in keyof Seccion]: Seccion[Clave] extends Tipo ? Clave : never
}[keyof Seccion] &
  string

/** Reads the fields of a section, each as its default tells. */
function lector<Seccion extends object>(guardada: unknown, porOmision: Seccion) {
  const valores = objeto(guardada)
  return {
    siNo(clave: ClavesDe<Seccion, boolean>): boolean {
      const valor = valores[clave]
      // Only real booleans count: a stored 'no' gives the default, not false.
      return typeof valor === 'boolean' ? valor : (porOmision[clave] as boolean)
    },
    texto(clave: ClavesDe<Seccion, string>, limite: number): string {
      const valor = valores[clave]
      // An empty text is kept, since it is how a restaurant leaves out a title. Only a value that
      // is no text falls back; a longer one is cut.
      return typeof valor === 'string' ? valor.slice(0, limite) : (porOmision[clave] as string)
    },
    uno<Clave extends ClavesDe<Seccion, string>>(clave: Clave, opciones: Seccion[Clave][]): Seccion[Clave] {
      // The match is exact: 'Grande' is not 'grande' and gives the default size.
      return opciones.find((opcion) => opcion === valores[clave]) ?? porOmision[clave]
    },
  }
}

function ordenar(guardado: unknown): SeccionTicket[] {
  const todas = SECCIONES_TICKET.map(({ id }) => id)
  // An id that is no section becomes an empty array, which flatMap drops.
  const elegidas = (Array.isArray(guardado) ? guardado : []).flatMap(
    (id) => todas.find((seccion) => seccion === id) ?? [],
  )
  // The Set keeps the first of each id, so each section comes out exactly once: ['pie', 'pie',
  // 'qr', 'otra'] gives pie, qr, encabezado, datos, platillos, totales.
  return [...new Set([...elegidas, ...todas])]
}

function propinas(guardadas: unknown): number[] {
  // Texts such as '10' count as numbers; 0, 51 and 12.5 are dropped.
  const validas = (Array.isArray(guardadas) ? guardadas : [])
    .map(Number)
    .filter((porcentaje) => Number.isInteger(porcentaje) && porcentaje >= 1 && porcentaje <= 50)
  // Sorting comes before the cut, so the lowest three stay: 15, 10, 10, 20, 18 gives 10, 15, 18.
  return [...new Set(validas)].sort((a, b) => a - b).slice(0, 3)
}

function enlace(escrito: string): string {
  const url = escrito.trim()
  return /^https:\/\/\S+$/.test(url) ? url : ''
}
