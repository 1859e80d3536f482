import { CircleAlert, CircleCheck, Info, TriangleAlert, X } from 'lucide-react'
import type { CSSProperties } from 'react'
import { Toaster } from 'sonner'

export { toast } from 'sonner'

export function ListaAvisos() {
  return (
    <Toaster
      // What is new in it is read by the place around it, which was there before.
      ref={(lista) => lista?.removeAttribute('aria-live')}
      position="top-center"
      // Messages stand below the header, whose buttons stay in reach, unless what comes below is needed more.
      offset={{ top: 'var(--tope-de-avisos, 4.75rem)', bottom: 'var(--alto-del-pie, 1rem)' }}
      // A screen may begin with what is pressed next. It says with this variable where that ends.
      mobileOffset={{
        top: 'var(--tope-de-avisos, var(--fin-de-lo-urgente, 4.25rem))',
        bottom: 'var(--alto-del-pie, 1rem)',
        left: '0.75rem',
        right: '0.75rem',
      }}
      // Messages are wide rather than tall: the first controls of a dialog begin not far below.
      style={{ '--width': '30rem' } as CSSProperties}
      containerAriaLabel="Avisos"
      icons={{
        success: <CircleCheck className="size-5 text-success" />,
        error: <CircleAlert className="size-5 text-destructive" />,
        warning: <TriangleAlert className="size-5 text-warning" />,
        info: <Info className="size-5 text-muted-foreground" />,
        close: <X className="size-4" />,
      }}
      toastOptions={{
        closeButtonAriaLabel: 'Cerrar aviso',
        classNames: {
          toast:
            '!pointer-events-none !rounded-xl !border !border-border !bg-popover !py-1.5 !pr-1.5 !text-[0.8125rem] !text-popover-foreground !shadow-lg !font-sans',
          content: '!py-2',
          closeButton:
            '!pointer-events-auto !static !order-last !size-11 !shrink-0 !transform-none !rounded-lg !border-0 !bg-transparent !text-muted-foreground hover:!bg-accent hover:!text-foreground',
          description: '!text-muted-foreground',
          actionButton:
            '!pointer-events-auto !bg-primary !text-primary-foreground !h-auto !min-h-9 !text-xs !rounded-lg !px-3',
        },
      }}
    />
  )
}
