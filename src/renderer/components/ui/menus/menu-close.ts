import { createContext, useContext } from 'react';

/** The close function of the nearest enclosing menu. */
export const MenuCloseContext = createContext<(() => void) | null>(null);
export const MenuCloseContextProvider = MenuCloseContext.Provider;

/** Null where no menu encloses the component. */
export const useMenuClose = () => useContext(MenuCloseContext);
