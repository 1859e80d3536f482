/*
 * Lets the owner correct the dishes that were read, grouped by category, and sends the chosen ones
 * to the menu. The rows come from `useMenuLeido`, and each edit or rename goes back through its
 * `cambiar` as a function over the whole list. On every render the list is split anew into dishes
 * that are ready and dishes without a price, and from these come the footer's counts, the marks in
 * the rows and what `enviar` may do. The sending itself is done by `importacion`, which the parent
 * owns.
 */
import { CircleCheck, UtensilsCrossed } from 'lucide-react'
import { useState } from 'react'
import type { ApiSitioIA } from '@/builder/ia/apiSitioIA.ts'
import { FilaPlatillo, idPrecio } from '@/builder/ia/menu/FilaPlatillo.tsx'
import { NombreCategoria } from '@/builder/ia/menu/NombreCategoria.tsx'
import type { ImportacionDeMenu } from '@/builder/ia/menu/useAgregarAlMenu.ts'
import { useMenuLeido } from '@/builder/ia/menu/useMenuLeido.ts'
import { TituloPaso } from '@/builder/ia/pasos/TituloPaso.tsx'
import { esRefArchivo } from '@/builder/secciones/FotoBorrador.ts'
import { notaDePrecio } from '@/core/empresa/notaDePrecio.ts'
import { formatearFecha } from '@/core/fechas/formatearFecha.ts'
import { agruparPorCategoria, renombrarCategoria } from '@/menu/importar/categoriasDeFilas.ts'
import type { FilaMenuIA, MenuLeidoPorIA } from '@/menu/importar/FilaMenuIA.ts'
import { separarFilasMenu } from '@/menu/importar/separarFilasMenu.ts'
import type { ResolverImagen } from '@/site/documento/imagenSitio.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Casilla } from '@/ui/Casilla.tsx'
import { EstadoVacio } from '@/ui/EstadoVacio.tsx'

interface RevisionMenuProps {
  readonly api: ApiSitioIA
  readonly menu: MenuLeidoPorIA | undefined
  /**
   * Names the draft under which the corrections are remembered on this device.
   */
  readonly borradorId: string
  /** When these dishes were added before. */
  readonly importadoAt: string | undefined
  readonly resolverImagen: ResolverImagen
  /**
   * Passed in rather than created here, so that a running import and its progress outlive this
   * view.
   */
  readonly importacion: ImportacionDeMenu
}

const COLUMNAS = ['Incluir', 'Foto', 'Nombre', 'Descripción', 'Precio']

/** The dishes that were read from the menu's pictures, to correct them and add them to the restaurant's menu. */
export function RevisionMenu({
  api,
  menu,
  borradorId,
  importadoAt,
  resolverImagen,
  importacion: { importando, agregar },
}: RevisionMenuProps) {
  // `filas` is null until the restaurant's own dishes have been asked for, as duplicates are
  // marked against their names.
  const { filas, cambiar } = useMenuLeido(api, menu, borradorId)
  const [conFotos, setConFotos] = useState(true)
  // Once true it stays true while this view is mounted, so prices that go missing later are marked
  // invalid right away.
  const [intentado, setIntentado] = useState(false)

  // The early returns have to stay below the hooks, which React needs to run in the same order on
  // each render.
  if (!filas) return <Cargando />
  if (filas.length === 0) {
    return (
      <EstadoVacio
        icono={UtensilsCrossed}
        titulo="La IA no encontró platillos en lo que subiste. Puedes capturarlos en Menú."
      />
    )
  }
  // Derived instead of stored, so a price typed in a row moves the dish from one list to the other
  // on the next render.
  const { productos, sinPrecio } = separarFilasMenu(filas)
  const notaPrecio = notaDePrecio()
  // Counts only doubtful rows that are ticked: with three doubtful rows, one of them unticked, the
  // footer says "2 por revisar".
  const porRevisar = filas.filter(({ incluir, confianza }) => incluir && confianza !== 'alta').length
  // A set of keys, so that each row finds out whether its price is missing without a search
  // through the list.
  const faltan = new Set(sinPrecio.map(({ key }) => key))

  // Missing prices come first, then an empty selection, and only a list that passes both is sent.
  // One dish without a price thus holds back the others, however many are ready. The promise is
  // not awaited, since `agregar` reports its own failures.
  function enviar(): void {
    // Set before the checks, so that a refused attempt also marks the fields at fault.
    setIntentado(true)
    const [primera] = sinPrecio
    if (primera) {
      const s = sinPrecio.length === 1 ? '' : 's'
      avisar.error(`Falta el precio de ${sinPrecio.length} platillo${s}. Escríbelo o quítalo de la lista.`)
      // Takes the owner to the first gap only; the next press goes on to the next one. The id has
      // to be the one that `FilaPlatillo` gives its price field.
      document.getElementById(idPrecio(primera.key))?.focus()
    } else if (productos.length === 0) avisar.error('No hay platillos seleccionados.')
    else void agregar(productos, conFotos)
  }

  // Each section is keyed by its first row and not by its category, so a new name alone does not
  // remount the section and its fields. The offer to use photos appears only when a dish that is
  // ready has one.
  return (
    <div className="h-full overflow-y-auto">
      <div className="mx-auto grid max-w-5xl gap-5 px-4 pt-6 pb-4">
        <TituloPaso titulo="Revisa el menú que encontramos">
          Corrige nombres y precios antes de agregarlos.{notaPrecio && ` ${notaPrecio}`} Lo marcado en
          amarillo la IA no lo leyó con seguridad.{repetidosDe(filas)}
          {filas.some(
            ({ confianza, incluir, duplicado }) => confianza === 'baja' && !incluir && !duplicado,
          ) &&
            ' Lo amarillo que viene sin marcar quizá no es un platillo, o tiene otro precio: márcalo solo si está bien.'}
        </TituloPaso>
        {importadoAt && (
          <p className="flex gap-2 text-sm">
            <CircleCheck aria-hidden className="size-5 shrink-0 text-success" />
            Ya agregaste este menú el {formatearFecha(importadoAt, { dateStyle: 'medium' })}. Si lo agregas
            otra vez, se omiten los repetidos.
          </p>
        )}
        {[...agruparPorCategoria(filas)].map(([categoria, suyas]) => (
          <section
            key={suyas[0]?.key}
            aria-label={`Categoría ${categoria}`}
            className="overflow-hidden rounded-xl border bg-card"
          >
            <div className="flex min-h-14 items-center justify-between gap-3 px-4 py-1.5">
              <NombreCategoria
                nombre={categoria}
                onRenombrar={(nuevo) => cambiar((todas) => renombrarCategoria(todas, categoria, nuevo))}
              />
              <span className="shrink-0 text-sm text-muted-foreground tabular-nums">
                {suyas.filter(({ incluir }) => incluir).length} de {suyas.length}
              </span>
            </div>
            <table className="block">
              <thead className="sr-only">
                <tr>
                  {COLUMNAS.map((columna) => (
                    <th key={columna} scope="col">
                      {columna}
                    </th>
                  ))}
                </tr>
              </thead>
              <tbody className="block">
                {suyas.map((fila) => (
                  <FilaPlatillo
                    key={fila.key}
                    fila={fila}
                    sinPrecio={faltan.has(fila.key)}
                    intentado={intentado}
                    resolverImagen={resolverImagen}
                    onCambiar={(cambio) =>
                      cambiar((todas) =>
                        todas.map((una) => (una.key === fila.key ? { ...una, ...cambio } : una)),
                      )
                    }
                  />
                ))}
              </tbody>
            </table>
          </section>
        ))}
      </div>
      <footer className="sticky bottom-0 border-t bg-card">
        <div className="mx-auto flex max-w-5xl flex-wrap items-center justify-between gap-x-6 gap-y-2 px-4 py-3">
          <div className="text-sm">
            <p>
              <strong>{productos.length}</strong> {productos.length === 1 ? 'listo' : 'listos'} para agregar
              {sinPrecio.length > 0 && ` · ${sinPrecio.length} sin precio`}
              {porRevisar > 0 && ` · ${porRevisar} por revisar`}
            </p>
            {productos.some(({ foto }) => esRefArchivo(foto)) && (
              <Casilla valor={conFotos} onCambio={setConFotos}>
                Usar las fotos de platillos que detectó la IA
              </Casilla>
            )}
          </div>
          <Button size="lg" ocupado={importando} onClick={enviar} className="max-sm:w-full">
            Agregar al menú
          </Button>
        </div>
      </footer>
    </div>
  )
}

/**
 * Builds the sentence about duplicates, ticked or not. It starts with a space because it is joined
 * straight onto the text before it, and is empty when there are none.
 */
function repetidosDe(filas: readonly FilaMenuIA[]): string {
  const cuantas = filas.filter(({ duplicado }) => duplicado).length
  if (cuantas === 0) return ''
  // Spanish endings for verb and adjective: 1 gives "existe" and "repetido", 3 gives "existen",
  // "están" and "repetidos".
  const [n, s] = cuantas === 1 ? ['', ''] : ['n', 's']
  return ` ${cuantas} ya existe${n} en tu menú o está${n} repetido${s}: no se agregan, a menos que los marques.`
}
