import { Component, type ReactNode } from 'react'
import { useReintento } from '@/core/conexion/useReintento.ts'
import { olvidarCargasFallidas } from '@/core/pantalla/cargaPerezosa.tsx'
import { EstadoFallido } from '@/ui/EstadoFallido.tsx'

interface LimiteErrorPaginaProps {
  readonly children: ReactNode
  readonly titulo?: string
  /** Of the notice, where it has to lie over the page. */
  readonly className?: string
}

/**
 * Keeps the site's frame, with the ways to its other pages, where one page cannot be shown: on a bad line its code may
 * not arrive. It comes by itself once the line allows.
 */
export class LimiteErrorPagina extends Component<LimiteErrorPaginaProps, { fallo: boolean }> {
  override state = { fallo: false }

  static getDerivedStateFromError() {
    return { fallo: true }
  }

  override componentDidCatch(error: Error): void {
    olvidarCargasFallidas()
    console.error('[sitio] la página no se pudo mostrar', error)
  }

  override render(): ReactNode {
    if (!this.state.fallo) return this.props.children
    const { titulo = 'No pudimos abrir esta página', className } = this.props
    return (
      <div className={className}>
        <Fallida titulo={titulo} onReintentar={() => this.setState({ fallo: false })} />
      </div>
    )
  }
}

function Fallida({ titulo, onReintentar }: { readonly titulo: string; readonly onReintentar: () => void }) {
  useReintento(true, onReintentar)
  return <EstadoFallido titulo={titulo} onReintentar={onReintentar} />
}
