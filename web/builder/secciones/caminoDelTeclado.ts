/** The panel of the chosen section, behind all sections of the list and the whole preview. */
export const PANEL_DE_SECCION = 'panel-de-seccion'

/** Leads whoever chose a section by key to its first field, once the panel is drawn. */
export function irAlPanel(): void {
  setTimeout(() =>
    document
      .querySelector<HTMLElement>(`#${PANEL_DE_SECCION} [role="tabpanel"] :is(input, textarea, button)`)
      ?.focus(),
  )
}

/** And back to the section in the list. */
export function volverALaLista(): void {
  document.querySelector<HTMLElement>('[data-lugar] [aria-current]')?.focus()
}
