import { type FormEvent, type KeyboardEvent, type ReactNode, useId } from 'react'
import { Button } from '@/ui/Button.tsx'
import { BotonCancelar, Dialogo, type DialogoProps } from '@/ui/Dialogo.tsx'
import { unirClases } from '@/ui/unirClases.ts'
import { useTarea } from '@/ui/useTarea.ts'

interface DialogoFormularioProps extends Pick<DialogoProps, 'titulo' | 'descripcion' | 'ancho' | 'escrito'> {
  /** What the button that sends the form says: the deed itself ("Registrar"). */
  readonly accion: string
  /** What it says meanwhile, where that is something else. */
  readonly haciendo?: string | undefined
  /** What the other button says where "Cancelar" could be read as the deed. */
  readonly regreso?: string
  readonly destructiva?: boolean
  /** For a dialog whose fields rest too while it is sent; the others leave it to `onEnviar`. */
  readonly ocupado?: boolean
  /** Something is still missing, so the form cannot be sent yet. */
  readonly disabled?: boolean
  /** Enter does not send the form: after the first of several lines, the others would go along unseen. */
  readonly soloBoton?: boolean
  /** Until what it promises has come, the form can neither be closed nor sent again. */
  readonly onEnviar: () => unknown
  readonly onCerrar: () => void
  /** Classes of the form. Its fields stand below each other unless these say otherwise. */
  readonly className?: string
  readonly children: ReactNode
}

/** A dialog that is filled in and sent, by its button or by Enter. */
export function DialogoFormulario({
  accion,
  haciendo = accion,
  regreso = 'Cancelar',
  destructiva,
  ocupado: descansa = false,
  disabled,
  soloBoton,
  escrito,
  onEnviar,
  onCerrar,
  className,
  children,
  ...dialogo
}: DialogoFormularioProps) {
  const id = useId()
  const [enviando, mandar] = useTarea(async () => onEnviar())
  const ocupado = descansa || enviando

  function enviar(evento: FormEvent): void {
    evento.preventDefault()
    // To React, a dialog that was opened from another dialog's form lies within that form, and would send it too.
    evento.stopPropagation()
    void mandar()
  }

  function alTeclear(evento: KeyboardEvent): void {
    if (soloBoton && evento.key === 'Enter' && evento.target instanceof HTMLInputElement)
      evento.preventDefault()
  }

  return (
    <Dialogo
      abierto
      // What confirms a deletion is no work, and while the form is sent nothing closes it.
      escrito={destructiva || ocupado ? false : escrito}
      onCambio={() => !ocupado && onCerrar()}
      pie={
        <>
          <BotonCancelar disabled={ocupado}>{regreso}</BotonCancelar>
          <Button
            type="submit"
            form={id}
            variant={destructiva ? 'destructive' : 'default'}
            ocupado={ocupado}
            disabled={disabled}
          >
            {ocupado ? haciendo : accion}
          </Button>
        </>
      }
      {...dialogo}
    >
      {/* What is wrong is told in the house's words, not in the browser's. */}
      <form
        id={id}
        noValidate
        onSubmit={enviar}
        onKeyDown={alTeclear}
        className={unirClases('grid grid-cols-1 gap-4', className)}
      >
        {children}
      </form>
    </Dialogo>
  )
}
