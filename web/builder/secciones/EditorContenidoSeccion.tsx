/*
 * Builds the form of one section from a table: the section's type picks a list of field
 * descriptions, and dibujar turns each into a control according to its clase. No content is held
 * here. Controls read from seccion.datos and report through poner, which hands the caller a whole
 * new content object, and the caller must pass it back as the next seccion for the change to show.
 * Photos and galleries take the same path, whether the built-in pickers or the caller's own are
 * drawn.
 */
import { Fragment, type ReactNode } from 'react'
import type { SeccionSitio } from '@/builder/documento/Sitio.ts'
import { type FotoGaleria, fotosDeGaleria } from '@/builder/fotos/fotosDeGaleria.ts'
import { altoDeFilas } from '@/builder/secciones/altoDeFilas.ts'
import {
  CAMPOS_SECCION,
  type CampoSeccion,
  DESTINOS_BOTON,
  largosAlPublicar,
  OPCIONES_ACOMODO,
} from '@/builder/secciones/camposSeccion.ts'
import type { FotoBorrador } from '@/builder/secciones/FotoBorrador.ts'
import { PuntosPropuesta } from '@/builder/secciones/PuntosPropuesta.tsx'
import { RegenerarSeccion } from '@/builder/secciones/RegenerarSeccion.tsx'
import { SelectorFotoBorrador } from '@/builder/secciones/SelectorFotoBorrador.tsx'
import { SelectorGaleriaBorrador } from '@/builder/secciones/SelectorGaleriaBorrador.tsx'
import type { DatosSeccion } from '@/site/documento/DocumentoSitio.ts'
import { AreaLarga } from '@/ui/AreaLarga.tsx'
import { Campo } from '@/ui/Campo.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface EditorContenidoSeccionProps {
  readonly seccion: SeccionSitio
  /** Photos of a draft, from which the built-in pickers choose. */
  readonly fotos: readonly FotoBorrador[]
  /** Gets the whole content anew after each change. */
  readonly onCambiar: (datos: DatosSeccion) => void
  /** Writes the section again as asked; rejected, the question stays open. */
  readonly onRegenerar?: (instrucciones: string) => Promise<unknown>
  readonly puedeRegenerar?: boolean
  /** A picker of the caller's own for the section's photo. */
  readonly renderFoto?: (valor: string | undefined, poner: (valor: string | undefined) => void) => ReactNode
  readonly renderGaleria?: (
    fotos: readonly FotoGaleria[],
    poner: (fotos: readonly FotoGaleria[]) => void,
  ) => ReactNode
}

/**
 * The choice of no button needs a value of its own in the list. 'ninguno' is never stored from
 * here: it is turned into undefined on the way out.
 */
const SIN_BOTON = { valor: 'ninguno', etiqueta: 'Sin botón' } as const

/** The texts and pictures of one section. */
export function EditorContenidoSeccion({
  seccion,
  fotos,
  onCambiar,
  onRegenerar,
  puedeRegenerar = false,
  renderFoto,
  renderGaleria,
}: EditorContenidoSeccionProps) {
  const { id, datos } = seccion
  // Keeps the other fields as they were in this render. Two calls before the next render would
  // both start from the same content and the second would drop the first one's change, so a
  // control must report its change in one call.
  const poner = (campo: string, valor: unknown) => onCambiar({ ...datos, [campo]: valor })
  const textoEn = (campo: string) => {
    // Content of another type under this name shows as an empty field, and stays stored until
    // somebody edits it.
    const valor = datos[campo]
    return typeof valor === 'string' ? valor : ''
  }

  function dibujar(campo: CampoSeccion): ReactNode {
    switch (campo.clase) {
      case 'texto': {
        // campo.si names another field that this text depends on. While that one is empty the text
        // is not drawn, but what it holds stays in the content.
        if (campo.si && !datos[campo.si]) return null
        // Both controls share this. The long area spreads it first and sets its own maxLength
        // afterwards, and the later one wins.
        const control = {
          value: textoEn(campo.campo),
          maxLength: campo.max,
          onChange: ({ target }: { target: { value: string } }) => poner(campo.campo, target.value),
        }
        return (
          <Campo id={`sec-${id}-${campo.campo}`} etiqueta={campo.etiqueta}>
            {campo.filas ? (
              <AreaLarga
                style={altoDeFilas(campo.filas)}
                {...control}
                // Nobody shortens what can be published as it is.
                maxLength={largosAlPublicar(seccion.tipo)[campo.campo] ?? campo.max}
              />
            ) : (
              <Entrada {...control} />
            )}
          </Campo>
        )
      }
      case 'destino': {
        // The order matters, because the first option is the fallback below: with a missing or
        // unknown cta an optional button shows 'Sin botón', and a required one shows the first
        // destination. Nothing is stored until a choice is made.
        const opciones = campo.opcional ? [SIN_BOTON, ...DESTINOS_BOTON] : DESTINOS_BOTON
        return (
          <Campo id={`sec-${id}-cta`} etiqueta={campo.etiqueta}>
            <Selector
              valor={opciones.find(({ valor }) => valor === datos.cta)?.valor ?? opciones[0]?.valor}
              onCambio={(valor) => poner('cta', valor === SIN_BOTON.valor ? undefined : valor)}
              opciones={opciones}
            />
          </Campo>
        )
      }
      case 'acomodo':
        // With pickers of its own, the caller asks for the layout elsewhere too.
        return renderFoto ? null : (
          <Campo id={`sec-${id}-estilo`} etiqueta="Acomodo">
            <Selector
              valor={OPCIONES_ACOMODO.find(({ valor }) => valor === datos.estilo)?.valor ?? 'imagen_completa'}
              onCambio={(valor) => poner('estilo', valor)}
              opciones={OPCIONES_ACOMODO}
            />
          </Campo>
        )
      case 'foto': {
        // textoEn gives '' when there is no photo, while the pickers are told so with undefined.
        const valor = textoEn('imagen_url') || undefined
        const elegir = (imagen: string | undefined) => poner('imagen_url', imagen)
        return renderFoto ? (
          renderFoto(valor, elegir)
        ) : (
          <SelectorFotoBorrador fotos={fotos} valor={valor} onElegir={elegir} />
        )
      }
      case 'galeria': {
        const valor = fotosDeGaleria(datos.imagenes)
        const elegir = (imagenes: readonly FotoGaleria[]) => poner('imagenes', imagenes)
        return renderGaleria ? (
          renderGaleria(valor, elegir)
        ) : (
          <SelectorGaleriaBorrador fotos={fotos} valor={valor} onCambiar={elegir} />
        )
      }
      case 'puntos':
        return (
          <PuntosPropuesta idSeccion={id} valor={datos.items} onCambiar={(items) => poner('items', items)} />
        )
      case 'nota':
        return <p className="text-sm text-pretty text-muted-foreground">{campo.texto}</p>
    }
  }

  // hasOwn keeps a type named like something that objects inherit, such as 'toString', from
  // passing for an entry. A type without an entry gets no fields, and at most the regenerate part
  // is drawn.
  const campos = Object.hasOwn(CAMPOS_SECCION, seccion.tipo) ? CAMPOS_SECCION[seccion.tipo] : []
  return (
    <div className="grid gap-4">
      {campos.map((campo) => (
        <Fragment key={JSON.stringify(campo)}>{dibujar(campo)}</Fragment>
      ))}
      {onRegenerar && <RegenerarSeccion onRegenerar={onRegenerar} habilitado={puedeRegenerar} />}
    </div>
  )
}
