import { Component, type ErrorInfo, type ReactNode } from 'react'
import { olvidarCargasFallidas } from '@/core/pantalla/cargaPerezosa.tsx'
import { ID_PRIMERA_VISTA } from '@/core/sitio/paginaServida.ts'
import { estilosBoton } from '@/ui/estilosBoton.ts'

interface Props {
  /** Leaving the path on which the screen failed gives the next one its chance. */
  ruta: string
  children: ReactNode
}

interface Estado {
  fallo: boolean
  ruta: string
}

/** Keeps a screen that fails from taking the page with it. */
export class LimiteErrorPantalla extends Component<Props, Estado> {
  override state: Estado = { fallo: false, ruta: this.props.ruta }

  static getDerivedStateFromError(): Partial<Estado> {
    return { fallo: true }
  }

  static getDerivedStateFromProps({ ruta }: Props, estado: Estado): Estado | null {
    return ruta === estado.ruta ? null : { fallo: false, ruta }
  }

  override componentDidCatch(error: Error, { componentStack }: ErrorInfo): void {
    olvidarCargasFallidas()
    // It would lie over the notice.
    document.getElementById(ID_PRIMERA_VISTA)?.remove()
    console.error('[App] error al mostrar la pantalla', error, componentStack)
  }

  override render(): ReactNode {
    return this.state.fallo ? <AvisoPantallaConProblema /> : this.props.children
  }
}

function AvisoPantallaConProblema() {
  return (
    <div
      role="alert"
      className="flex min-h-dvh flex-col items-center justify-center gap-4 bg-background p-6 text-center text-foreground"
    >
      <h1 className="font-semibold text-2xl">Esta pantalla tuvo un problema</h1>
      <p className="max-w-md text-muted-foreground">
        Tus datos están a salvo. Recarga la página; si vuelve a pasar, avisa al administrador.
      </p>
      <button type="button" className={estilosBoton()} onClick={() => window.location.reload()}>
        Recargar
      </button>
    </div>
  )
}
