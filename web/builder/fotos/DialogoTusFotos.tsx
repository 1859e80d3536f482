/*
 * Shows the photos already stored for a company and hands the chosen addresses to the caller. The
 * outer component decides only whether the dialog exists; the inner one loads the list and holds
 * the marks. With a single choice a tap is the answer, while with several the taps are gathered
 * until the button in the footer hands them over. Closing is up to the caller, who must set
 * abierto to false.
 */
import { Check } from 'lucide-react'
import { useEffect, useState } from 'react'
import { type FotoSitio, listarFotosSitio } from '@/builder/fotos/fotosSitio.ts'
import { fotoVisible } from '@/builder/fotos/fotoVisible.ts'
import { mensajeDeError } from '@/core/conexion/mensajeDeError.ts'
import { avisar } from '@/ui/avisos.tsx'
import { Button } from '@/ui/Button.tsx'
import { Cargando } from '@/ui/Cargando.tsx'
import { Dialogo } from '@/ui/Dialogo.tsx'

interface DialogoTusFotosProps {
  readonly companyId: string
  readonly abierto: boolean
  readonly onCerrar: () => void
  /**
   * Gets a list in both modes: exactly one address without multiple, at least one with it.
   */
  readonly onElegir: (urls: readonly string[]) => void
  readonly multiple?: boolean
  /** Used already: they cannot be picked again. */
  readonly elegidas?: readonly string[]
}

/** The photos that the site has already, to pick from. */
export function DialogoTusFotos({ abierto, ...resto }: DialogoTusFotosProps) {
  // Mounted only while open, so each opening loads the list afresh and starts without marks. The
  // key does the same when the company changes, so that marks from one never carry over to
  // another.
  return abierto && <FotosAbiertas key={resto.companyId} {...resto} />
}

function FotosAbiertas({
  companyId,
  onCerrar,
  onElegir,
  multiple = false,
  elegidas = [],
}: Omit<DialogoTusFotosProps, 'abierto'>) {
  // Null while the list is loading, which shows the spinner; an empty list means that there are
  // none or that loading failed.
  const [fotos, setFotos] = useState<readonly FotoSitio[] | null>(null)
  const [marcadas, setMarcadas] = useState<readonly string[]>([])

  useEffect(() => {
    // Belongs to this run of the effect. Once the dialog closes or the company changes, a late
    // answer is dropped, and so is its error message.
    let vigente = true
    listarFotosSitio(companyId).then(
      (lista) => vigente && setFotos(lista),
      (causa) => {
        if (!vigente) return
        // Ends the spinner, which would otherwise turn for good after a failure.
        setFotos([])
        avisar.error(mensajeDeError(causa))
      },
    )
    return () => {
      vigente = false
    }
  }, [companyId])

  // With multiple, a second tap takes the mark away, and the order of tapping is kept: A, B, A
  // leaves only B, and A once more gives B, A. The caller receives them in that order.
  function tocar(url: string): void {
    if (!multiple) onElegir([url])
    else
      setMarcadas((antes) => (antes.includes(url) ? antes.filter((otra) => otra !== url) : [...antes, url]))
  }

  return (
    <Dialogo
      abierto
      onCambio={onCerrar}
      titulo="Tus fotos"
      descripcion={`Las fotos que ya subiste al sitio. ${multiple ? 'Elige una o varias.' : 'Elige una.'}`}
      pie={
        multiple && (
          <>
            <Button variant="outline" onClick={onCerrar}>
              Cancelar
            </Button>
            <Button disabled={marcadas.length === 0} onClick={() => onElegir(marcadas)}>
              Agregar{marcadas.length > 0 && ` ${marcadas.length}`}
            </Button>
          </>
        )
      }
    >
      {!fotos && <Cargando />}
      {fotos?.length === 0 && (
        <p className="py-8 text-center text-sm text-muted-foreground">
          Todavía no hay fotos. Usa “Subir foto”.
        </p>
      )}
      <div className="grid max-h-[60dvh] grid-cols-3 gap-2 overflow-y-auto p-1 sm:grid-cols-4">
        {fotos?.map(({ url, nombre }, lugar) => {
          // A used photo carries the same tick as a marked one but is disabled, so it cannot be
          // marked and does not count in the footer's number.
          const usada = elegidas.includes(url)
          const marcada = marcadas.includes(url)
          return (
            <button
              key={nombre}
              type="button"
              aria-pressed={marcada}
              aria-label={`Foto ${lugar + 1}`}
              disabled={usada}
              onClick={() => tocar(url)}
              className="relative aspect-[4/3] overflow-hidden rounded-lg border bg-muted disabled:opacity-50 aria-pressed:outline-2 aria-pressed:outline-enfasis"
            >
              <img src={fotoVisible(url) ?? ''} alt="" loading="lazy" className="size-full object-cover" />
              {(usada || marcada) && (
                <span className="absolute top-1 right-1 grid size-6 place-items-center rounded-full bg-primary text-primary-foreground">
                  <Check aria-hidden className="size-4" />
                </span>
              )}
            </button>
          )
        })}
      </div>
    </Dialogo>
  )
}
