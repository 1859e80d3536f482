/*
 * Edits the list of points of a section, one card for each point. It has no state: the list is
 * read from `valor` at each drawing, and an edit, a removal or an addition hands a complete new
 * list to `onCambiar`. What comes in is unchecked data, so it is brought into shape first and no
 * card has to deal with a missing list or a broken entry.
 */
import { Plus, Trash2 } from 'lucide-react'
import { altoDeFilas } from '@/builder/secciones/altoDeFilas.ts'
import { LARGO_DE_PUNTO } from '@/builder/secciones/camposSeccion.ts'
import { ICONOS_SITIO } from '@/core/tema/iconosSitio.ts'
import { type DatosSeccion, esObjeto } from '@/site/documento/DocumentoSitio.ts'
import { glifoDe } from '@/site/secciones/piezas/iconosSeccion.ts'
import { AreaLarga } from '@/ui/AreaLarga.tsx'
import { BotonIcono } from '@/ui/BotonIcono.tsx'
import { Button } from '@/ui/Button.tsx'
import { Entrada } from '@/ui/Entrada.tsx'
import { Selector } from '@/ui/Selector.tsx'

interface PuntosPropuestaProps {
  readonly idSeccion: string
  /** As the design holds them. */
  readonly valor: unknown
  readonly onCambiar: (puntos: readonly DatosSeccion[]) => void
}

/**
 * The limits act through the buttons alone: with three points none can be removed, and with four
 * the button to add is gone. A stored list outside these limits is still shown in full.
 */
const MINIMO = 3
const MAXIMO = 4
/**
 * Built once when the module loads, as the icons do not depend on the section.
 */
const OPCIONES_ICONO = ICONOS_SITIO.map((valor) => ({ valor, etiqueta: valor, icono: glifoDe(valor) }))

/** The three or four reasons to come, each with its icon. */
export function PuntosPropuesta({ idSeccion, valor, onCambiar }: PuntosPropuestaProps) {
  // Anything but a list counts as empty. An entry that is no object becomes `{}` instead of being
  // dropped, so the others keep their places: `[null, { titulo: 'A' }]` still has "A" as point 2.
  const puntos: readonly DatosSeccion[] = Array.isArray(valor)
    ? valor.map((punto) => (esObjeto(punto) ? punto : {}))
    : []
  // Lays the change over one point and passes the others on as they are, so fields that have no
  // control here survive an edit.
  const poner = (lugar: number, cambio: DatosSeccion) =>
    onCambiar(puntos.map((punto, otro) => (otro === lugar ? { ...punto, ...cambio } : punto)))
  return (
    <>
      {puntos.map((punto, lugar) => {
        // People and ids count from 1, while `poner` and the removal take `lugar`, which counts
        // from 0.
        const n = lugar + 1
        return (
          // biome-ignore lint/suspicious/noArrayIndexKey: nothing else tells two of them apart, and all they hold is given
          <div key={lugar} className="grid gap-2 rounded-xl border p-3">
            <div className="flex gap-2">
              <Selector
                aria-label={`Ícono del punto ${n}`}
                valor={ICONOS_SITIO.find((icono) => icono === punto.icono)}
                placeholder="Ícono"
                onCambio={(icono) => poner(lugar, { icono })}
                opciones={OPCIONES_ICONO}
              />
              <BotonIcono
                icono={Trash2}
                etiqueta={`Quitar punto ${n}`}
                disabled={puntos.length <= MINIMO}
                onClick={() => onCambiar(puntos.toSpliced(lugar, 1))}
              />
            </div>
            <Entrada
              id={`sec-${idSeccion}-punto-${n}-titulo`}
              aria-label={`Título del punto ${n}`}
              placeholder="Título"
              maxLength={60}
              value={textoTal(punto.titulo)}
              onChange={({ target }) => poner(lugar, { titulo: target.value })}
            />
            <AreaLarga
              id={`sec-${idSeccion}-punto-${n}-texto`}
              aria-label={`Texto del punto ${n}`}
              placeholder="Texto"
              style={altoDeFilas(2)}
              maxLength={LARGO_DE_PUNTO}
              value={textoTal(punto.texto)}
              onChange={({ target }) => poner(lugar, { texto: target.value })}
            />
          </div>
        )
      })}
      {puntos.length < MAXIMO && (
        <Button
          variant="outline"
          onClick={() => onCambiar([...puntos, { icono: 'Star', titulo: '', texto: '' }])}
        >
          <Plus aria-hidden />
          Agregar punto
        </Button>
      )}
    </>
  )
}

/**
 * A point may lack a field or hold something else there. The empty string keeps the field
 * controlled, which React would not do with undefined.
 */
const textoTal = (valor: unknown) => (typeof valor === 'string' ? valor : '')
