import { useIrA } from '@/core/marco/useIrA.ts'
import { useAuth } from '@/core/sesion/useAuth.ts'
import { useContenidoEmpresa } from '@/core/sitio/useContenidoEmpresa.ts'
import { type TextoDelSitio, textosQueDicen } from '@/site/documento/textosQueDicen.ts'
import { confirmar } from '@/ui/confirmar.tsx'

const LARGO = 90

/**
 * What the site goes on saying after something has changed that its texts tell of. People wrote them, or accepted them as
 * they are, so nobody else changes them: `mostrar` names them and leads to where they stand.
 */
export function useTextosQueQuedan() {
  const { content } = useContenidoEmpresa()
  const { role } = useAuth()
  const irA = useIrA()
  const cambiaElSitio = role === 'admin' || role === 'co_admin'
  return {
    buscar: (dicen: (texto: string) => boolean) => (cambiaElSitio ? textosQueDicen(content, dicen) : []),
    /** True when the person has gone to one of them. */
    async mostrar(textos: readonly TextoDelSitio[], titulo: string): Promise<boolean> {
      let fue = false
      if (textos.length === 0) return fue
      await confirmar({
        titulo,
        texto: 'Tus clientes lo siguen leyendo hasta que lo cambies.',
        lista: textos.map(({ texto, ruta }) => ({
          texto: `«${texto.length > LARGO ? `${texto.slice(0, LARGO).trimEnd()}…` : texto}»`,
          accion: {
            texto: 'Cambiar este texto',
            alPulsar: () => {
              fue = true
              void irA(ruta)
            },
          },
        })),
        regreso: 'Después',
      })
      return fue
    },
  }
}
