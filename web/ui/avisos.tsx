import { CircleAlert, CircleCheck, Info, TriangleAlert } from 'lucide-react'
import { Toaster, toast } from 'sonner'

interface OpcionesDeAviso {
  readonly descripcion?: string
  readonly accion?: { readonly texto: string; readonly alPulsar: () => void }
}

function opciones({ descripcion, accion }: OpcionesDeAviso) {
  return {
    description: descripcion,
    ...(accion && { action: { label: accion.texto, onClick: accion.alPulsar } }),
  }
}

/** Short messages about what has just happened. Errors stay longer: they are read, not noticed. */
export const avisar = {
  exito: (titulo: string, mas: OpcionesDeAviso = {}) => toast.success(titulo, opciones(mas)),
  error: (titulo: string, mas: OpcionesDeAviso = {}) =>
    toast.error(titulo, { duration: 8_000, ...opciones(mas) }),
  alerta: (titulo: string, mas: OpcionesDeAviso = {}) =>
    toast.warning(titulo, { duration: 8_000, ...opciones(mas) }),
  nota: (titulo: string, mas: OpcionesDeAviso = {}) => toast.message(titulo, opciones(mas)),
}

/** Shows the messages; stands once, at the root. */
export function AnfitrionAvisos() {
  return (
    <Toaster
      position="top-center"
      containerAriaLabel="Avisos"
      icons={{
        success: <CircleCheck className="size-5 text-success" />,
        error: <CircleAlert className="size-5 text-destructive" />,
        warning: <TriangleAlert className="size-5 text-warning" />,
        info: <Info className="size-5 text-muted-foreground" />,
      }}
      toastOptions={{
        classNames: {
          toast:
            '!rounded-xl !border !border-border !bg-popover !text-popover-foreground !shadow-lg !font-sans',
          description: '!text-muted-foreground',
          actionButton: '!bg-primary !text-primary-foreground !h-9 !rounded-lg !px-3',
        },
      }}
    />
  )
}
