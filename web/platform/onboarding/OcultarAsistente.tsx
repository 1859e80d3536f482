/*
 * Offers a link that asks for confirmation before the wizard is hidden for good. The link only
 * opens the dialog, and sending the dialog calls onOcultar.
 */
import { useState } from 'react'
import { Button } from '@/ui/Button.tsx'
import { DialogoFormulario } from '@/ui/DialogoFormulario.tsx'

interface OcultarAsistenteProps {
  /**
   * Keeps the dialog busy while the parent carries out the hiding.
   */
  readonly terminando: boolean
  readonly onOcultar: () => void
}

/** Ends the wizard for good, once asked. The question stays until the page is left: the deed may fail. */
export function OcultarAsistente({ terminando, onOcultar }: OcultarAsistenteProps) {
  // Set by the link and cleared only by onCerrar. Sending leaves it true, so after a failure the
  // dialog is still there to try again.
  const [preguntando, setPreguntando] = useState(false)
  return (
    <>
      <Button
        variant="link"
        className="h-11 justify-self-center text-muted-foreground"
        onClick={() => setPreguntando(true)}
      >
        No volver a mostrar este asistente
      </Button>
      {preguntando && (
        <DialogoFormulario
          titulo="¿Ocultar el asistente para siempre?"
          accion="Sí, no volver a mostrar"
          ocupado={terminando}
          onEnviar={onOcultar}
          onCerrar={() => setPreguntando(false)}
        >
          <p className="text-pretty text-muted-foreground">
            Ya no aparecerá al entrar al panel. Lo que ya guardaste se queda y lo puedes cambiar en
            Configuración, Sucursales, Menú y Colaboradores. Si después quieres retomarlo, podrás pedir ayuda
            a soporte. Si solo quieres verlo más tarde, mejor usa “Omitir por ahora”.
          </p>
        </DialogoFormulario>
      )}
    </>
  )
}
