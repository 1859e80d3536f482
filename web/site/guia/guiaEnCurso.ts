/** Sent to the window by the guide when it talks about bringing the order: the checkout then shows that form. */
export const EVENTO_GUIA_DOMICILIO = 'tavrix:guia-domicilio'

let enCurso = false

/** Whether a guide is showing the visitor around, who then opens pages without meaning to buy. */
export function guiaEnCurso(): boolean {
  return enCurso
}

export function marcarGuiaEnCurso(corre: boolean): void {
  enCurso = corre
}
