import { Dialog } from 'radix-ui'
import { createContext, type ReactNode, use, useState } from 'react'
import { BotonCerrar } from '@/ui/BotonCerrar.tsx'
import { Button, type ButtonProps } from '@/ui/Button.tsx'
import { ContenidoModal } from '@/ui/ContenidoModal.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useLoTecleado } from '@/ui/useLoTecleado.ts'
import { usePreguntarAlRecargar } from '@/ui/usePreguntarAlRecargar.ts'
import { usePorPerder } from '@/ui/usePreguntarAlSalir.ts'
import { salirSinGuardar } from '@/ui/usePreguntarPorCambios.ts'

export interface DialogoProps {
  readonly abierto: boolean
  readonly onCambio: (abierto: boolean) => void
  readonly titulo: ReactNode
  readonly descripcion?: ReactNode
  /** The actions, at the foot: the one that finishes the task last. */
  readonly pie?: ReactNode
  readonly ancho?: 'chico' | 'mediano' | 'grande'
  /** As tall with one row as with many: where others add to what it shows, everything would move with each of them. */
  readonly quieto?: boolean
  /** The title is read to screen readers only. */
  readonly tituloOculto?: boolean
  /** Whether a tap beside the dialog leaves it open. */
  readonly firme?: boolean
  /**
   * Whether something would be lost with the dialog, so that whatever closes it asks first. Without a word from its owner it
   * is what was typed into its fields: say so where that is kept for the next time, or still stands there once it is stored.
   */
  readonly escrito?: boolean | undefined
  readonly children?: ReactNode
}

const anchos = { chico: 'sm:max-w-sm', mediano: 'sm:max-w-lg', grande: 'sm:max-w-3xl' }

/** What takes a while to type again. */
const LARGO = 25

const AlCancelar = createContext(() => {})

/** A dialog; on a phone it rises from the lower edge, where the thumb is. */
export function Dialogo({
  abierto,
  onCambio,
  titulo,
  descripcion,
  pie,
  ancho = 'mediano',
  quieto,
  tituloOculto,
  firme,
  escrito,
  children,
}: DialogoProps) {
  const [desplazado, setDesplazado] = useState(false)
  const { hayAlgo, letras, alEscribir, olvidar } = useLoTecleado()
  if (!abierto && hayAlgo) olvidar()
  const porPerder = abierto && (escrito ?? hayAlgo)
  usePreguntarAlRecargar(porPerder)
  usePorPerder(porPerder, salirSinGuardar)

  async function cerrar(): Promise<void> {
    if (!(escrito ?? letras() > 0) || (await salirSinGuardar())) onCambio(false)
  }

  async function cancelar(): Promise<void> {
    if (letras() < LARGO) onCambio(false)
    else await cerrar()
  }

  return (
    <Dialog.Root open={abierto} onOpenChange={(abrir) => (abrir ? onCambio(true) : void cerrar())}>
      <ContenidoModal
        firme={firme}
        onAtras={cerrar}
        onInput={alEscribir}
        {...(descripcion ? {} : { 'aria-describedby': undefined })}
        className={unirClases(
          `fixed z-50 flex max-h-[92dvh] w-full flex-col bg-popover text-popover-foreground shadow-2xl outline-none
             max-sm:inset-x-0 max-sm:bottom-0 max-sm:rounded-t-2xl max-sm:data-[state=open]:animate-subir
             sm:top-1/2 sm:left-1/2 sm:-translate-x-1/2 sm:-translate-y-1/2 sm:rounded-2xl sm:border
             sm:data-[state=open]:animate-aparecer`,
          anchos[ancho],
          quieto && 'h-176',
        )}
      >
        <div
          className={unirClases(
            'border-b px-5 pt-5 pr-14 pb-3 sm:px-6 sm:pt-6',
            !desplazado && 'border-transparent',
            tituloOculto && 'sr-only',
          )}
        >
          <Dialog.Title className="text-lg font-semibold text-balance">{titulo}</Dialog.Title>
          {descripcion && (
            <Dialog.Description className="mt-1 text-sm text-muted-foreground">
              {descripcion}
            </Dialog.Description>
          )}
        </div>
        <div
          onScroll={({ target, currentTarget }) => {
            if (target === currentTarget) setDesplazado(currentTarget.scrollTop > 0)
          }}
          className="min-h-0 flex-1 overflow-y-auto px-5 pb-5 sm:px-6 sm:pb-6"
        >
          {children}
        </div>
        {pie && (
          <AlCancelar value={cancelar}>
            <div className="flex flex-col-reverse gap-2 border-t px-5 py-4 pb-[max(1rem,env(safe-area-inset-bottom))] sm:flex-row sm:justify-end sm:px-6">
              {pie}
            </div>
          </AlCancelar>
        )}
        <BotonCerrar />
      </ContenidoModal>
    </Dialog.Root>
  )
}

/** To stand in the foot of a dialog. It says what it does, so it asks only about what took a while to type. */
export function BotonCancelar({
  children = 'Cancelar',
  ...resto
}: Pick<ButtonProps, 'children' | 'disabled'>) {
  return (
    <Button variant="outline" {...resto} onClick={use(AlCancelar)}>
      {children}
    </Button>
  )
}
