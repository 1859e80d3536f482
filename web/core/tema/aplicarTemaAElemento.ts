/*
 * Applies a theme to one element as inline custom properties and data attributes, and requests the
 * fonts it needs. Each change reads the former value before writing and hands back a step that
 * restores it; the returned function runs those steps.
 */
import { cargarFuente, cargarFuentesDeEstilo } from '@/core/tema/cargarFuentes.ts'
import { estiloSitio } from '@/core/tema/estilosSitio.ts'
import type { TemaSitio } from '@/core/tema/TemaSitio.ts'
import { variablesDeTema } from '@/core/tema/variablesDeTema.ts'

/** Dresses an element and all inside it in a theme. The result undoes it, down to the element's own inline values. */
export function aplicarTemaAElemento(elemento: HTMLElement, tema: TemaSitio): () => void {
  const estilo = estiloSitio(tema.id)
  const deshacer = [
    ...variablesDeTema(tema).map(([propiedad, valor]) => cambiarPropiedad(elemento, propiedad, valor)),
    cambiarAtributo(elemento, 'data-sitio-tema', estilo.id),
    cambiarAtributo(elemento, 'data-sitio-modo', tema.modo === 'claro' ? 'claro' : 'oscuro'),
    cambiarAtributo(elemento, 'data-sitio-tarjeta', estilo.tarjeta),
  ]
  cargarFuentesDeEstilo(estilo.id)
  // An id outside the font catalogue, or none at all, loads nothing.
  cargarFuente(tema.tipografia?.titulos)
  cargarFuente(tema.tipografia?.texto)
  return () => {
    // Only the element is restored; font stylesheets already added to the page stay.
    for (const paso of deshacer) paso()
  }
}

function cambiarPropiedad({ style }: HTMLElement, propiedad: string, valor: string): () => void {
  const anterior = style.getPropertyValue(propiedad)
  // The priority is read too, so a former `!important` value comes back as such.
  const prioridad = style.getPropertyPriority(propiedad)
  style.setProperty(propiedad, valor)
  return () => {
    if (anterior) style.setProperty(propiedad, anterior, prioridad)
    else style.removeProperty(propiedad)
  }
}

function cambiarAtributo(elemento: HTMLElement, nombre: string, valor: string): () => void {
  const anterior = elemento.getAttribute(nombre)
  elemento.setAttribute(nombre, valor)
  return () => {
    // Null means the attribute was absent; an empty one is put back as empty.
    if (anterior === null) elemento.removeAttribute(nombre)
    else elemento.setAttribute(nombre, anterior)
  }
}
