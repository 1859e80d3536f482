/** Scheme under which the phone app serves its pages; they have no web address of their own. */
export const PROTOCOLO_MOVIL = 'capacitor:'
