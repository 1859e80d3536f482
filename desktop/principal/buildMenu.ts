/*
 * Describes the application menu as data for the shell to draw. Its own actions ask for the open
 * window when they are chosen, then hand it to the certificate's methods or to a question that may
 * lead to the setup screen. The other entries are plain types, such as reload or quit, that carry
 * no code here.
 */
import type { EntradaDeMenu, Menu, Ventana } from '../cascaron/Cascaron.ts'
import type { CertificadoDeCaja } from './CertificadoDeCaja.ts'
import type { VentanaDeCaja } from './VentanaDeCaja.ts'

interface Alcance {
  readonly ventana: VentanaDeCaja
  readonly certificado: CertificadoDeCaja
  readonly currentOrigin: () => string | null
  readonly herramientas: boolean
}

export function buildMenu({ ventana, certificado, currentOrigin, herramientas }: Alcance): readonly Menu[] {
  const separador = { tipo: 'separador' } as const
  // The window is looked up at the click, since it may have been closed and created again after
  // the menu was built. Without one the entry does nothing.
  const accion = (texto: string, hacer: (abierta: Ventana) => Promise<void>): EntradaDeMenu => ({
    tipo: 'accion',
    texto,
    alElegir() {
      const abierta = ventana.abierta()
      if (abierta) void hacer(abierta)
    },
  })
  return [
    {
      texto: 'Tavrix Caja',
      entradas: [
        accion('Cambiar restaurante…', async (abierta) => {
          const respuesta = await abierta.preguntar({
            tipo: 'pregunta',
            mensaje: '¿Conectar esta caja a otro restaurante?',
            detalle: `Actual: ${currentOrigin() ?? '(sin configurar)'}`,
            botones: ['Cambiar', 'Cancelar'],
            porDefecto: 1,
            alCerrar: 1,
          })
          // The answer is a button's index, so 0 is "Cambiar". Showing the screen saves nothing
          // yet: the register keeps its restaurant until guardarRestaurante writes another.
          if (respuesta === 0) ventana.showSetup()
        }),
        separador,
        accion('Registrar certificado en QZ Tray (opcional)…', (abierta) =>
          certificado.revisarQz(abierta, true),
        ),
        accion('Guardar certificado de la Caja…', (abierta) => certificado.guardarCertificado(abierta)),
        separador,
        { tipo: 'recargar', texto: 'Recargar' },
        { tipo: 'pantallaCompleta', texto: 'Pantalla completa' },
        ...(herramientas ? [{ tipo: 'herramientas', texto: 'Herramientas de desarrollo' } as const] : []),
        separador,
        { tipo: 'salir', texto: 'Salir' },
      ],
    },
    { texto: 'Editar', entradas: 'edicion' },
  ]
}
