import { Component, type ReactNode } from 'react'

interface Props {
  /** The section's, for whoever looks for the cause. */
  readonly id: string
  readonly children: ReactNode
}

/** A section that cannot be drawn is left out; the page stands. */
export class LimiteErrorSeccion extends Component<Props, { readonly fallo: boolean }> {
  override state = { fallo: false }

  static getDerivedStateFromError() {
    return { fallo: true }
  }

  override componentDidCatch(error: Error): void {
    console.warn(`[sitio] la sección "${this.props.id}" no se pudo pintar`, error)
  }

  override render(): ReactNode {
    return this.state.fallo ? null : this.props.children
  }
}
